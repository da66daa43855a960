/*
 * Defines the set of four resource amounts used across the market code, with its readers and small
 * helpers to sum, compare and print it.
 */
import { asInteger, type Reader, recordOf, within } from '../../utils/readers.ts';
import { eachResource, type PerResource, RESOURCE_KEYS } from '../../utils/resources.ts';

/** Four whole amounts, none below 0. */
export type ResourceSet = PerResource<number>;

/**
 * The upper bound keeps amounts in the range where integers are exact.
 */
export const asAmount: Reader<number> = within(0, Number.MAX_SAFE_INTEGER, asInteger);

/**
 * Takes untrusted values: callers get null for the whole set when an amount is missing or out of
 * range.
 */
export const asResourceSet: Reader<ResourceSet> = recordOf(eachResource(() => asAmount));

export const noResources = (): ResourceSet => eachResource(() => 0);

export function totalOf(resources: ResourceSet): number {
  return RESOURCE_KEYS.reduce((total, key) => total + resources[key], 0);
}

/**
 * A missing set equals nothing, not even a load of four zeros.
 */
export function isSameLoad(one: ResourceSet | null, other: ResourceSet): boolean {
  return one !== null && RESOURCE_KEYS.every((key) => one[key] === other[key]);
}

export function formatResources(resources: ResourceSet): string {
  return RESOURCE_KEYS.map((key) => `${key} ${resources[key]}`).join(', ');
}
