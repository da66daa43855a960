/*
 * Checks when a voice alert is due and what is then handed to the platform's speech. The two
 * decisions are tested as plain functions over tables of cases. The speaking functions get a small
 * speech object that records utterances, so nothing is heard and no browser is needed.
 */
import { expect, test } from 'vitest';
import {
  shouldSpeakForNewAttackEvent,
  shouldSpeakForPageCoverAlert,
  speakAttackAlert,
  speakPageCoverAlert,
} from './voiceAlerts.ts';

/**
 * The first three share one key and differ in kind, so the cases below can change an alert's
 * details while its key stays.
 */
const COVERED = { key: 'session:pageCovered', kind: 'pageCovered' };
const UNTOLD = { key: 'session:pageCovered', kind: 'pageCoveredNoTelegram' };
const STOPPED = { key: 'session:pageCovered', kind: 'pageCoveredStopped' };
const FLAPPING = { key: 'session:pageCoverFlapping', kind: 'pageCoverFlapping' };
const OTHER = { key: 'session:pageLost', kind: 'pageLost' };

// Both conditions must hold; a setting that is still undefined counts as switched off.
test.each([
  { voiceAttackAlertEnabled: true, newAttackCount: 2, speaks: true },
  { voiceAttackAlertEnabled: true, newAttackCount: 0, speaks: false },
  { voiceAttackAlertEnabled: false, newAttackCount: 2, speaks: false },
  { voiceAttackAlertEnabled: undefined, newAttackCount: 2, speaks: false },
])('$newAttackCount new attacks, switched on: $voiceAttackAlertEnabled', ({ speaks, ...event }) => {
  expect(shouldSpeakForNewAttackEvent(event)).toBe(speaks);
});

// Each case is a step from one list of alerts to the next. Speech is due only if a key becomes
// active in that step, so a case with the same active key on both sides stays silent.
test.each([
  { before: null, now: [COVERED], speaks: true, why: 'already covered when the page opens' },
  { before: [COVERED], now: [COVERED], speaks: false, why: 'still covered' },
  { before: [COVERED], now: [UNTOLD], speaks: false, why: 'the same window, Telegram not reached' },
  { before: [COVERED], now: [STOPPED], speaks: false, why: 'the bot stopped meanwhile' },
  { before: [STOPPED], now: [COVERED], speaks: true, why: 'covered anew after a stop' },
  { before: [], now: [STOPPED], speaks: false, why: 'only a stop' },
  { before: [COVERED], now: [FLAPPING, COVERED], speaks: true, why: 'clicks blocked as well' },
  { before: [FLAPPING], now: [FLAPPING], speaks: false, why: 'clicks still blocked' },
  { before: [], now: [OTHER], speaks: false, why: 'another alert' },
])('speaks $speaks: $why', ({ before, now, speaks }) => {
  // A null before is passed on as null and not as an empty list, as there is no earlier snapshot
  // when the page opens.
  expect(shouldSpeakForPageCoverAlert(before && { alerts: before }, { alerts: now })).toBe(speaks);
});

// The attack phrase exists in Ukrainian and English only, so German falls back to English and must
// then skip the 'de-DE' voice as well. 'DE-at' shows that the case of a voice's tag doesn't matter
// and that its tag is used unchanged. Without a fitting voice the utterance gets the default tag
// of the spoken language.
test.each([
  {
    speak: speakAttackAlert,
    language: 'de',
    voices: ['de-DE', 'en-GB'],
    voice: 'en-GB',
    lang: 'en-GB',
    says: /^Warning!/,
  },
  { speak: speakAttackAlert, language: 'de', voices: ['de-DE'], voice: null, lang: 'en-US', says: /^Warning!/ },
  { speak: speakAttackAlert, language: 'uk', voices: [], voice: null, lang: 'uk-UA', says: /^Тривога!/ },
  {
    speak: speakPageCoverAlert,
    language: 'de',
    voices: ['en-GB', 'DE-at'],
    voice: 'DE-at',
    lang: 'DE-at',
    says: /^Achtung!/,
  },
  { speak: speakPageCoverAlert, language: 'pl', voices: ['en-GB'], voice: null, lang: 'pl-PL', says: /^Uwaga!/ },
] as const)('$speak.name in "$language" with the voices $voices', ({ speak, language, voices, voice, lang, says }) => {
  const spoken: object[] = [];
  const answer = speak(language, {
    createUtterance: (text) => ({ text, lang: '', voice: null }),
    speechSynthesis: {
      speak: (utterance) => void spoken.push(utterance),
      getVoices: () => voices.map((name) => ({ lang: name })),
    },
  });
  expect(answer).toBe(true);
  // Exactly one utterance is expected, and a case without a fitting voice must leave voice at
  // null.
  expect(spoken).toEqual([{ text: expect.stringMatching(says), lang, voice: voice && { lang: voice } }]);
});

test('a platform that cannot speak stays silent', () => {
  const speechSynthesis = {
    speak: () => {
      throw new Error('no audio');
    },
  };
  // Three ways to fail: no speech at all, no way to make an utterance, and a speak that throws.
  // Each must answer false and let no error out.
  expect(speakAttackAlert('en', {})).toBe(false);
  expect(speakAttackAlert('en', { speechSynthesis })).toBe(false);
  expect(speakAttackAlert('en', { speechSynthesis, createUtterance: () => ({ lang: '', voice: null }) })).toBe(false);
});
