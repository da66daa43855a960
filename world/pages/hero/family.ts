import type { PageFamily } from '../../visit.ts';

export const heroPages: PageFamily = {};
