/*
 * Judges a patch against the current settings and gives either a complete new set or the errors
 * that refuse it, never a partial result. The live-mode fields are settled before the merge,
 * single fields during it and the budget pairs after it.
 */
import { isRecord } from '../../../utils/readers.ts';
import {
  HERO_MODE,
  HERO_SETTINGS_NOTICE,
  type HeroFieldError,
  type HeroSettings,
  type HeroSettingsNotice,
} from './heroSettingsTypes.ts';
import { oasisCrossFieldErrors } from './oasisSettingRules.ts';
import { mergeValidated } from './settingsMerge.ts';

export type HeroPatchVerdict =
  { ok: true; value: HeroSettings; notice: HeroSettingsNotice | null } | { ok: false; errors: HeroFieldError[] };

/** Without `allowLive` no patch arms the hero or names the world he is armed for. */
export function validateHeroSettingsPatch(
  patch: unknown,
  base: HeroSettings,
  { allowLive = false } = {},
): HeroPatchVerdict {
  if (!isRecord(patch)) return { ok: false, errors: [{ field: null, code: 'not-an-object' }] };
  const isLiveIgnored = !allowLive && patch.mode === HERO_MODE.LIVE;
  // Later spreads win, so the base's key replaces one given in the patch. A condition that is
  // false spreads nothing.
  const { settings, errors } = mergeValidated(base, {
    ...patch,
    ...(isLiveIgnored && { mode: HERO_MODE.DRY_RUN }),
    ...(!allowLive && { liveArmedServerKey: base.liveArmedServerKey }),
  });
  // With a field refused, the merged budgets may hold a base value in place of the one asked for,
  // so the pairs are compared only when no error has come up.
  if (errors.length === 0) errors.push(...oasisCrossFieldErrors(settings.features.oases));
  if (errors.length > 0) return { ok: false, errors };
  return { ok: true, value: settings, notice: isLiveIgnored ? HERO_SETTINGS_NOTICE.LIVE_MODE_IGNORED : null };
}
