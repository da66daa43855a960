/** What stopped a plan, or what its owner should know: a code and whatever explains it. */
export type PlanFinding = { readonly code: string; readonly [detail: string]: unknown };

/** The building that needs a prerequisite; its level is null when it is the blocked step's own building. */
export type RequiredFor = { readonly buildingKey: string; readonly requiredLevel: number | null };
