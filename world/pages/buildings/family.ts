import type { PageFamily } from '../../visit.ts';

export const buildingPages: PageFamily = {};
