import type { HeroOverview } from '../../../src/control/hero/heroAnswers.ts';
import { getLanguage } from '../../i18n/translate.ts';
import { setText, setTone } from '../../parts/draw.ts';
import { byId } from '../../parts/elements.ts';
import type { Page } from '../../shell/page.ts';

/** What the controls of the hero's screen work with. */
export type HeroScreen = {
  commands: Page['commands'];
  overview(): HeroOverview | null;
  isSaving(kind: SaveKind): boolean;
  /** Locks the controls of that kind meanwhile, and ends by showing what is stored. Null is no answer. */
  save<Answer>(kind: SaveKind, request: () => Promise<Answer>, onAnswer: (answer: Answer | null) => void): void;
};

export type SaveKind = 'mode' | 'oases' | 'settings';

export function showFeedback(id: string, text: string, isGood = false): void {
  const place = byId(id);
  setText(place, text);
  setTone(place, isGood ? 'success' : 'danger');
  place.lang = getLanguage();
}

/** What was told in another language is gone. */
export function dropForeignFeedback(): void {
  for (const place of document.querySelectorAll<HTMLElement>('.tl-hero-feedback')) {
    if (place.lang !== getLanguage()) setText(place, '');
  }
}
