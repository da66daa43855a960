import type { PageFamily } from '../../visit.ts';

export const marketPages: PageFamily = {};
