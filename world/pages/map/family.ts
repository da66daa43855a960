import type { PageFamily } from '../../visit.ts';

export const mapPages: PageFamily = {};
