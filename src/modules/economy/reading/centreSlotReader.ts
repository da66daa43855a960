/*
 * Reads the building places of a village centre in up to two passes. The first collects
 * descriptors from the known wrappers and lets the slot scan judge them. Only when that scan is
 * incomplete does a wider query run, and its result serves the diagnostics alone. Failed page
 * calls become return values instead of exceptions.
 */
import type { GamePage } from '../../../utils/gamePage.ts';
import type { Dorf2Diagnostics, MainBuildingSlot } from '../village/buildingSnapshot.ts';
import { buildDorf2SlotSnapshot, computeBroaderScanOnlyCandidates } from './centreSlotScan.ts';
import {
  DORF2_BROADER_IDENTITY_SELECTOR,
  DORF2_SLOT_WRAPPER_SELECTOR,
  readDorf2SlotDescriptorsInPage,
  readSlotLikeElementsInPage,
} from './centreSlots.page.ts';

export type Dorf2SlotObservation = {
  /** False when the page did not answer at all. */
  ok: boolean;
  slots: MainBuildingSlot[];
  complete: boolean;
  warnings: string[];
  diagnostics: Dorf2Diagnostics | null;
};

/** Reads the village centre that is on screen; never fails. */
export async function readDorf2SlotObservation(page: GamePage): Promise<Dorf2SlotObservation> {
  const descriptors = await page.$$eval(DORF2_SLOT_WRAPPER_SELECTOR, readDorf2SlotDescriptorsInPage).catch(() => null);
  // Only null counts as a failure. An empty list goes on and yields an answered read in which all
  // slots are missing.
  if (!descriptors) {
    return { ok: false, slots: [], complete: false, warnings: ['main-building-slots-read-failed'], diagnostics: null };
  }
  const { slots, complete, warnings, ...found } = buildDorf2SlotSnapshot(descriptors);
  if (complete) return { ok: true, slots, complete, warnings, diagnostics: null };
  // A failure here costs only the hints; the slots and warnings already found are still returned.
  const elements = await page.$$eval(DORF2_BROADER_IDENTITY_SELECTOR, readSlotLikeElementsInPage).catch(() => []);
  const broaderScanOnlyCandidates = computeBroaderScanOnlyCandidates(descriptors, elements);
  return { ok: true, slots, complete, warnings, diagnostics: { ...found, broaderScanOnlyCandidates } };
}
