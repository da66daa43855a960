/*
 * Keeps the last known switch and modes of the market settings and sends the owner's changes to
 * them one field at a time. A change passes the busy check, then a question if it would make
 * something live, then the save, whose answer becomes the new state or a refusal beside a control.
 * The flags, the state and the refusals live in one closure, so whoever shares the object sees the
 * same ones. Settings must have been noted before a toggle or a mode change does anything; the
 * dashboard's toggle reads them itself.
 */
import type { MarketSettings } from '../../src/modules/market/settings/marketFields.ts';
import type { TextKey } from '../i18n/dictionaries.ts';
import { translate } from '../i18n/translate.ts';
import type { Page } from '../shell/page.ts';
import { INSPECTION_MODE_REFUSAL_CODE } from '../shell/refusals.ts';
import type { Confirm } from './confirmDialog.ts';
import { type ErrorTexts, settingsErrorKey } from './settingsForm.ts';

export type ModeField = 'mode' | 'offersMode';
type Switches = Pick<MarketSettings, 'enabled' | ModeField>;

/**
 * MARKET has no command of its own: its settings switch it, and on this device only. The dashboard and the Market
 * screen share this, so that they never send two changes at once.
 */
export type MarketSwitch = {
  /** Null until the settings were read. */
  current(): Switches | null;
  /**
   * Takes over settings that were read or saved elsewhere, and redraws.
   */
  note(settings: Switches): void;
  isPending(): boolean;
  isConfirming(): boolean;
  /** While the owner's change is on its way, or he is still asked about it. */
  isBusy(): boolean;
  /** Why the last change was refused; the switch's stands with the send mode. */
  refusal(beside: ModeField): TextKey | null;
  toggleEnabled(): Promise<void>;
  /** From the dashboard: reads the settings first, and puts a refusal into the page's error line too. */
  toggleEnabledLatest(): Promise<void>;
  changeMode(field: ModeField, mode: string): Promise<void>;
  /** Another change of the settings, during which nothing is switched. */
  hold<T>(change: () => Promise<T>): Promise<T>;
  /**
   * Asks a question while the switch counts as confirming, so that toggles and mode changes do
   * nothing until it is answered.
   */
  ask: Confirm;
};

export const RANGE_ERROR_KEYS: Readonly<Record<string, TextKey>> = {
  'invalid-starvation-range': 'market.errors.starvationRange',
  'invalid-margin-range': 'market.errors.marginRange',
  'invalid-need-delay-range': 'market.errors.needDelayRange',
  'invalid-donor-gap-range': 'market.errors.donorGapRange',
  'invalid-check-interval-range': 'market.errors.checkIntervalRange',
  'invalid-offers-check-range': 'market.errors.offersCheckRange',
};

export const MARKET_ERROR_TEXTS: ErrorTexts = {
  errors: {
    ...RANGE_ERROR_KEYS,
    [INSPECTION_MODE_REFUSAL_CODE]: 'market.errors.inspection',
    'market-settings-write-failed': 'market.errors.writeFailed',
  },
  otherError: 'market.errors.generic',
};

/**
 * Beginnings of text keys, completed with endings such as .title or .enableBody. As literal types
 * they let the finished keys still be checked as TextKey.
 */
const LIVE_TEXTS = { mode: 'market.liveConfirm', offersMode: 'market.offers.liveConfirm' } as const;

type MarketSwitchDeps = Pick<Page, 'confirm' | 'showError'> & {
  commands: Pick<Page['commands'], 'getMarketSettings' | 'setMarketSettings'>;
  status: Pick<Page['status'], 'redraw' | 'refresh'>;
};

export function createMarketSwitch({ commands, status, confirm, showError }: MarketSwitchDeps): MarketSwitch {
  // Kept as one object so that during() can raise and lower either flag by its name.
  const waits = { pending: false, confirming: false };
  let current: Switches | null = null;
  // Replaced as a whole and never added to, so at most one control shows a refusal at a time.
  let refusals: Partial<Record<ModeField, TextKey>> = {};
  const isBusy = () => waits.pending || waits.confirming;
  const ask: Confirm = (question) => during('confirming', () => confirm(question));

  return {
    current: () => current,
    note,
    isPending: () => waits.pending,
    isConfirming: () => waits.confirming,
    isBusy,
    refusal: (beside) => refusals[beside] ?? null,
    toggleEnabled,
    // The read must be over before toggleEnabled runs: while it is pending, the busy check there
    // would turn the toggle away.
    async toggleEnabledLatest() {
      if (isBusy()) return;
      showError('');
      refusals = {};
      const answer = await during('pending', () => commands.getMarketSettings().catch(() => null));
      if (answer?.success) {
        note(answer.settings);
        await toggleEnabled();
      } else {
        // A failed read leaves the last known settings in place and sends nothing.
        refusals = { mode: MARKET_ERROR_TEXTS.otherError };
      }
      // Covers both a failed read and a refused save, since the switch's refusals are kept under
      // the send mode.
      if (refusals.mode) showError(translate(refusals.mode));
    },
    async changeMode(field, mode) {
      // Choosing the mode that already holds sends nothing and leaves an earlier refusal standing.
      if (!current || isBusy() || current[field] === mode) return;
      const texts = LIVE_TEXTS[field];
      // Only the step to live asks; every other mode is sent straight away.
      const isWanted = mode !== 'live' || (await askLive(`${texts}.title`, [`${texts}.body`], `${texts}.confirm`));
      if (isWanted) await send({ [field]: mode }, field);
    },
    hold: (change) => during('pending', change),
    ask,
  };

  function note({ enabled, mode, offersMode }: Switches): void {
    // Copies just these three fields, so the caller's object isn't kept and its other settings are
    // left out.
    current = { enabled, mode, offersMode };
    status.redraw();
  }

  /** Nothing goes live silently. */
  async function toggleEnabled(): Promise<void> {
    if (!current || isBusy()) return;
    // The question and the patch rest on this one reading, even if newer settings are noted while
    // the dialog is open.
    const before = current;
    const live = (['mode', 'offersMode'] as const).filter((field) => before[field] === 'live');
    const [first] = live;
    // Turning off never asks. When both modes are live, the send mode gives the title and each
    // mode adds its own body.
    if (first && !before.enabled) {
      const bodies = live.map((field) => `${LIVE_TEXTS[field]}.enableBody` as const);
      if (!(await askLive(`${LIVE_TEXTS[first]}.title`, bodies, 'market.liveConfirm.enableConfirm'))) return;
    }
    await send({ enabled: !before.enabled }, 'mode');
  }

  function askLive(title: TextKey, bodies: readonly TextKey[], confirmLabel: TextKey): Promise<boolean> {
    return ask({
      title: translate(title),
      body: bodies.map((key) => translate(key)).join(' '),
      cancelLabel: translate('market.liveConfirm.cancel'),
      confirmLabel: translate(confirmLabel),
    });
  }

  async function send(patch: object, beside: ModeField): Promise<void> {
    refusals = {};
    await during('pending', async () => {
      // A call that throws becomes null and ends as a refusal without a code, so callers needn't
      // catch it.
      const answer = await commands.setMarketSettings(patch).catch(() => null);
      if (answer?.success) note(answer.settings);
      else refusals = { [beside]: settingsErrorKey(answer?.error ?? null, MARKET_ERROR_TEXTS) };
    });
    // Runs after a refusal too, and only once the pending flag is down again.
    await status.refresh();
  }

  // The flag goes up before the work starts, so a second press already finds the switch busy. It
  // comes down even when the work throws, and the error still reaches the caller.
  async function during<T>(what: keyof typeof waits, work: () => Promise<T>): Promise<T> {
    waits[what] = true;
    status.redraw();
    try {
      return await work();
    } finally {
      waits[what] = false;
      status.redraw();
    }
  }
}
