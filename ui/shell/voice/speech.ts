import type { Language } from '../../../src/modules/appSettings/appSettings.ts';

type Voice = { lang: string };
type Utterance = { voice: Voice | null; lang: string };

/** What the platform speaks with; either part may be missing. */
export type Speech = {
  speechSynthesis?: { speak(utterance: Utterance): void; getVoices?(): readonly Voice[] } | undefined;
  createUtterance?: ((text: string) => Utterance) | undefined;
};

/** One phrase in the languages that it was written in. */
export type Phrases = Readonly<Partial<Record<Language, string>> & { en: string }>;

const VOICE_LOCALE_PREFIXES: Readonly<Record<Language, string>> = {
  uk: 'uk',
  en: 'en',
  pl: 'pl',
  de: 'de',
  tr: 'tr',
  es: 'es',
};

const VOICE_UTTERANCE_LANG: Readonly<Record<Language, string>> = {
  uk: 'uk-UA',
  en: 'en-US',
  pl: 'pl-PL',
  de: 'de-DE',
  tr: 'tr-TR',
  es: 'es-ES',
};

/** In the owner's language or else in English. Answers whether the platform took it: one that can't speak is silent. */
export function speakPhrase(
  phrases: Phrases,
  language: Language,
  { speechSynthesis, createUtterance }: Speech,
): boolean {
  if (!speechSynthesis || !createUtterance) return false;
  const spoken = phrases[language] ? language : 'en';
  try {
    const utterance = createUtterance(phrases[spoken] ?? phrases.en);
    const voice = selectVoiceForLanguage(speechSynthesis.getVoices?.() ?? [], spoken);
    if (voice) utterance.voice = voice;
    utterance.lang = voice?.lang || VOICE_UTTERANCE_LANG[spoken];
    speechSynthesis.speak(utterance);
    return true;
  } catch {
    return false;
  }
}

function selectVoiceForLanguage(voices: readonly Voice[], language: Language): Voice | null {
  return voices.find(({ lang }) => lang.toLowerCase().startsWith(VOICE_LOCALE_PREFIXES[language])) ?? null;
}
