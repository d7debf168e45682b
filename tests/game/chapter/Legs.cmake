# ctest reads this. Each leg of the chapter is a process that goes on from the save of the one before it.
set(legs
  FromTheFilmToTheBout
  FromTheBoutToTheSteps
  TheFirstTwoLamps
  BackToOrsaAndUpToTheSkiff
  TheCrossing
  FromTheWardenToTheCredits
)

set(previous)
foreach(leg IN LISTS legs)
  set_tests_properties(Chapter.${leg} PROPERTIES FIXTURES_SETUP ${leg} FIXTURES_REQUIRED "${previous}"
    COST 1000 TIMEOUT 900)
  set(previous ${leg})
endforeach()

set_tests_properties(Chapter.WhoStandsStillDiesAndTriesAgain PROPERTIES FIXTURES_REQUIRED FromTheBoutToTheSteps)
set_tests_properties(Chapter.WhoBurnsTheOilAndOnlyHammersLosesToTheBarnacle Chapter.WhoLeavesTheBarnacleToYsoltLoses
  Chapter.YsoltKeepsToTheWadersWhoeverIsTheHerosTarget PROPERTIES FIXTURES_REQUIRED TheFirstTwoLamps)
set_tests_properties(Chapter.WhoFallsToTheWardenGoesOnWithTheFight Chapter.WhoFallsInTheBellsFormGoesOnWithIt
  PROPERTIES FIXTURES_REQUIRED TheCrossing)
