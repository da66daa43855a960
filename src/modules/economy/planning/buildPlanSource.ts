export const BUILD_PLAN_SOURCE_KIND = { TEMPLATE: 'template', DIRECT: 'direct' } as const;

export type BuildPlanSourceKind = (typeof BUILD_PLAN_SOURCE_KIND)[keyof typeof BUILD_PLAN_SOURCE_KIND];

/** No saved template may have an id that begins so. */
export const DIRECT_BUILD_PLAN_SPEC_ID_PREFIX = 'direct-';

export function isDirectBuildPlanSpecId(planSpecId: unknown): boolean {
  return typeof planSpecId === 'string' && planSpecId.startsWith(DIRECT_BUILD_PLAN_SPEC_ID_PREFIX);
}

/** Whether a plan came from a saved template or from a direct request, told by its id alone. */
export function classifyBuildPlanSpecSource(planSpecId: unknown): BuildPlanSourceKind | null {
  if (typeof planSpecId !== 'string' || planSpecId === '') return null;
  return isDirectBuildPlanSpecId(planSpecId) ? BUILD_PLAN_SOURCE_KIND.DIRECT : BUILD_PLAN_SOURCE_KIND.TEMPLATE;
}
