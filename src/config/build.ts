/**
 * Starting values for building, made anew on each call and spread flat into Config.
 */
export const buildDefaults = () => ({
  hasTravianPlus: true,
  buildStructuralNavigationFailureLimit: 3,
  buildQueueDeadlineSettlingMs: 5_000,
  passiveScheduleMaxAgeMs: 10 * 60_000,
  passiveResourcesMaxAgeMs: 5 * 60_000,
  evenFieldsLowNetCropFloorPerHour: 10,
});
