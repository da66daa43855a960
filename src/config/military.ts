/**
 * Starting values for troop training, made anew on each call and spread flat into Config.
 */
export const militaryDefaults = () => ({
  maxTrainingQueueTime: 14_400,
  minTrainingBatchSeconds: 1_800,
  minFreeCropAfterTraining: 0,
  batchSize: 10,
  militaryNetCropMaxAgeMinutes: 30,
  militaryRecheckMinutes: 60,
  militaryResourceVisitMaxMinutes: 240,
  militaryBuildCostMaxAgeMinutes: 120,
  militaryTroopObservationMaxAgeMinutes: 180,
});
