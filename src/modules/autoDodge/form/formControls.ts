import type { GamePage } from '../../../utils/gamePage.ts';
import { eventTypeControl, RAID_EVENT_TYPE, SEND_CONTROLS, troopControl } from '../../rallyPoint/selectors.ts';
import type { SendFormRead } from '../../rallyPoint/sendForm.page.ts';
import { readSendForm } from '../../rallyPoint/sendPages.ts';

/** By their own ids, whatever container they stand in: a dodge must not fail for the page's layout. */
export const FORM_CONTROLS = {
  troops: SEND_CONTROLS.troops,
  x: SEND_CONTROLS.x,
  y: SEND_CONTROLS.y,
  raid: eventTypeControl(RAID_EVENT_TYPE),
  continue: SEND_CONTROLS.ok,
  confirm: SEND_CONTROLS.confirm,
} as const;

export const countLinkSelector = (unitKey: string): string =>
  `${FORM_CONTROLS.troops} td:has(${troopControl(unitKey)}) a[href="#"]`;

export const lookAtForm = (page: GamePage): Promise<SendFormRead> =>
  readSendForm(page, { sendRoot: 'body', troops: FORM_CONTROLS.troops });

/** The number in a field; null for an empty one too. */
export function numberIn(value: string | null | undefined): number | null {
  return value?.trim() && Number.isFinite(Number(value)) ? Number(value) : null;
}
