/*
 * Passes on the inspection state, or the active fallback when reading it throws. getState is
 * called without its object, so it must not rely on `this`.
 */
import type { InspectionMode, InspectionModeState } from '../../application/inspectionMode.ts';
import { readOr } from '../../utils/readOr.ts';
import type { StatusSection } from './createStatusSnapshot.ts';

export type InspectionStatus = InspectionModeState;

/** Inspecting is what is shown when nobody can tell. */
const UNREADABLE: InspectionStatus = { active: true, activatedAt: null, reason: null };

export function createInspectionStatus({ getState }: Pick<InspectionMode, 'getState'>): StatusSection<'inspection'> {
  return () => readOr(getState, UNREADABLE);
}
