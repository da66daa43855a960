import type { PageFamily } from '../../visit.ts';

export const rallyPointPages: PageFamily = {};
