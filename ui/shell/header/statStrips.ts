import type { TextKey } from '../../i18n/dictionaries.ts';
import { translate, translateLine } from '../../i18n/translate.ts';
import { setText, setTitle } from '../../parts/draw.ts';
import { byId } from '../../parts/elements.ts';
import { NOT_AVAILABLE } from '../../parts/format.ts';
import type { Page } from '../page.ts';
import { getLiveStatusHeaderDescriptors, type LiveStatKey } from './liveStats.ts';

type StatElement = { key: LiveStatKey; suffix: string; label: TextKey };

/** The readings of the header; their elements are "shellStat" and the suffix. */
const SHELL_STAT_ELEMENTS: readonly StatElement[] = [
  { key: 'session', suffix: 'Session', label: 'shell.session.label' },
  { key: 'onlineToday', suffix: 'OnlineToday', label: 'shell.session.onlineToday' },
  { key: 'timeLeft', suffix: 'TimeLeft', label: 'shell.session.timeLeft' },
  { key: 'wood', suffix: 'Wood', label: 'shell.resources.wood' },
  { key: 'clay', suffix: 'Clay', label: 'shell.resources.clay' },
  { key: 'iron', suffix: 'Iron', label: 'shell.resources.iron' },
  { key: 'crop', suffix: 'Crop', label: 'shell.resources.crop' },
  { key: 'gold', suffix: 'Gold', label: 'shell.currency.gold' },
  { key: 'silver', suffix: 'Silver', label: 'shell.currency.silver' },
  { key: 'goldClub', suffix: 'GoldClub', label: 'shell.account.goldClub' },
  { key: 'plus', suffix: 'Plus', label: 'shell.account.plus' },
  { key: 'tribe', suffix: 'Tribe', label: 'shell.account.tribe' },
];

export function startStatStrips({ status, village, loaded }: Page): void {
  const stats = SHELL_STAT_ELEMENTS.map(({ key, suffix, label }) => {
    return { key, label, chip: byId(`shellStat${suffix}`), value: byId(`shellStat${suffix}Value`) };
  });

  status.onDraw('header readings', (snapshot) => {
    const shown = getLiveStatusHeaderDescriptors({
      liveStatus: snapshot?.liveStatus ?? null,
      villageId: village.id(),
      overview: loaded.accountOverview,
    });
    for (const { key, label, chip, value } of stats) {
      const { value: reading, isStale, about } = shown[key];
      const text = typeof reading === 'string' ? reading : reading && translateLine(reading);
      setText(value, text ?? NOT_AVAILABLE);
      value.classList.toggle('is-unavailable', text === null);
      value.classList.toggle('is-stale', isStale);
      setTitle(chip, [translate(label), ...about.map(translateLine)].join('\n'));
    }
  });
}
