import { knownMembers } from '../../../../utils/knownMembers.ts';
import type { HeroStateSnapshot, HeroStateSource } from '../../state/heroSnapshot.ts';

/** A page that is not the expected one is refused; of the right one, what stays open is named in `unknown`. */
export type HeroParseResult<Details> = { sourceCode: HeroStateSource } & (
  | { ok: true; reason: null; heroState: HeroStateSnapshot; details: Details; unknown: UnknownFields }
  | { ok: false; reason: string; heroState: null; details: null; unknown: null }
);

type UnknownFields = Partial<Record<keyof HeroStateSnapshot, string>>;

export function refusedParse(sourceCode: HeroStateSource, reason: string): HeroParseResult<never> {
  return { ok: false, reason, sourceCode, heroState: null, details: null, unknown: null };
}

export function provenParse<Details>(
  heroState: HeroStateSnapshot,
  details: Details,
  whyOpen: Partial<Record<keyof HeroStateSnapshot, string | null>>,
): HeroParseResult<Details> {
  const { sourceCode } = heroState;
  return { ok: true, reason: null, sourceCode, heroState, details, unknown: knownMembers(whyOpen) };
}
