/*
 * Supplies the hero's part of the status, either idle with nothing known or under way to an oasis,
 * with times counted from the now passed in.
 */
import type { HeroSection } from '../../src/control/status/heroStatus.ts';

export const IDLE_HERO: HeroSection = {
  enabled: false,
  summaryAvailable: true,
  status: null,
  statusSource: null,
  statusObservedAt: null,
  healthPercent: null,
  healthObservedAt: null,
  away: null,
  lastSend: null,
  nextDecisionAt: null,
  pauseReason: 'bot-stopped',
  resumeAt: null,
};

/** On his way to an oasis. */
export function heroSection(now: number): HeroSection {
  const iso = (minutes: number) => new Date(now + minutes * 60_000).toISOString();
  // away and lastSend describe one trip and must agree on target and sending time. Sent 12 minutes
  // ago and arriving in 8.5, it takes 20.5 minutes in all.
  return {
    enabled: true,
    summaryAvailable: true,
    status: 'away',
    statusSource: 'top-bar',
    statusObservedAt: iso(-1),
    healthPercent: 86,
    healthObservedAt: iso(-12),
    nextDecisionAt: iso(30),
    pauseReason: null,
    resumeAt: null,
    away: { targetX: -31, targetY: 62, sentAt: iso(-12), arrivalAt: iso(8.5) },
    lastSend: { x: -31, y: 62, sentAt: iso(-12), verified: true },
  };
}
