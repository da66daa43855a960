/*
 * Does arithmetic on resource amounts, place by place, and returns new values without changing
 * what it is given.
 */
import type { Amounts } from './types.ts';

export const NOTHING: Amounts = [0, 0, 0, 0];

/** One amount a resource, from its place in `Amounts`. */
export const eachResource = (amountOf: (resource: number) => number): Amounts => [
  amountOf(0),
  amountOf(1),
  amountOf(2),
  amountOf(3),
];

export const sumOf = (amounts: readonly number[]): number => amounts.reduce((sum, value) => sum + value, 0);
export const plus = (a: Amounts, b: Amounts): Amounts => eachResource((i) => (a[i] ?? 0) + (b[i] ?? 0));
/**
 * May go below zero; `covers` relies on that to spot a shortage.
 */
export const minus = (a: Amounts, b: Amounts): Amounts => eachResource((i) => (a[i] ?? 0) - (b[i] ?? 0));
/**
 * Each resource must suffice by itself; an exact match is enough.
 */
export const covers = (stock: Amounts, cost: Amounts): boolean => minus(stock, cost).every((rest) => rest >= 0);
