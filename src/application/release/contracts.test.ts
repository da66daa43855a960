/*
 * Checks two functions that turn loosely shaped input into a fixed answer: the choice of
 * diagnostics fields for one section, and the reading of what an updater reports.
 */
import { expect, test } from 'vitest';
import { normalizeUpdateDecision } from '../../modules/updater/updaterContract.ts';
import { selectAllowedDiagnosticsFields } from './diagnosticsAllowList.ts';

// An array passes as an object, so its index '0' is reported as dropped, while null has no members
// at all. 'toString' is inherited by plain objects and must still be refused as a section.
test.each([
  { section: 'recentLogs', payload: { level: 'info', stack: '' }, fields: { level: 'info' }, dropped: ['stack'] },
  { section: 'recentLogs', payload: ['line'], fields: {}, dropped: ['0'] },
  { section: 'recentLogs', payload: null, fields: {}, dropped: [] },
  { section: 'toString', payload: { level: 'info' }, fields: {}, dropped: [], code: 'diagnostics-section-not-allowed' },
])('$section takes $fields of $payload', ({ section, payload, code = null, ...taken }) => {
  expect(selectAllowedDiagnosticsFields(section, payload)).toEqual({ ok: !code, code, ...taken });
});

const NOT_EVALUATED = { status: 'not-evaluated', updateAvailable: null, code: 'updater-not-implemented' };

// An unknown phase reads like no decision, even where updateAvailable was given. A latestVersion
// of 2 is no text and becomes null without spoiling the rest.
test.each([
  { decision: null, state: NOT_EVALUATED },
  { decision: { phase: 'sleeping', updateAvailable: false }, state: NOT_EVALUATED },
  {
    decision: { phase: 'downloading', updateAvailable: true, latestVersion: 2 },
    state: { status: 'evaluated', updateAvailable: true, downloading: true, ready: false, latestVersion: null },
  },
])('the updater’s $decision reads as $state.status', ({ decision, state }) => {
  const context = { currentVersion: '1.0.0', channel: 'beta' };
  expect(normalizeUpdateDecision(decision, context)).toMatchObject({ ...context, ...state });
});
