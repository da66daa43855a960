import type { ReasonDetail } from '../../src/modules/hero/state/oasisDecision.ts';
import { findText } from '../i18n/translate.ts';

/** Why the hero stays or goes, with its numbers where they are known; null when nobody wrote a text for the code. */
export function findHeroCodeText(code: string, details: readonly ReasonDetail[] = []): string | null {
  const detail = details.findLast((one) => one.code === code && one.value !== null && one.limit !== null);
  const values = { value: detail?.value ?? '', limit: detail?.limit ?? '' };
  const byGame = detail?.source === 'game' ? findText(`hero.detail.game.${code}`, values) : null;
  return byGame ?? (detail && findText(`hero.detail.${code}`, values)) ?? findText(`hero.code.${code}`);
}
