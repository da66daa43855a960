import { type NewAttackEvent, onNewAttackEvent } from '../../core/newAttackEvents.ts';
import { quietly } from '../../utils/quietly.ts';
import type { LineTransport } from './transport/lineTransport.ts';

/** What a locked screen may show: nothing that leads into the game or names the account. */
type AttackAlertMessage = Readonly<{
  type: typeof ATTACK_ALERT_MESSAGE_TYPE;
  kind: typeof ATTACK_ALERT_KIND;
  count: number;
  villageName: string | null;
  arrival: string | null;
}>;

const ATTACK_ALERT_MESSAGE_TYPE = 'alert';
const ATTACK_ALERT_KIND = 'new-attack';
const MOST_COUNTED = 999;
const LONGEST_NAME = 60;

/** Of the plain characters, the control characters are all but these: a host may lack the table that \p{Cc} needs. */
const BLANKS_AND_CONTROLS = /(?:[^ -~\u00a0-\uffff]|[\s\u200e\u200f\u202a-\u202e\u2066-\u2069])+/g;
const URL_SCHEME = /[a-z][a-z0-9+.-]*:\/\//i;
const CLOCK = /^\d{1,2}:\d{2}(:\d{2})?$/;

/** Answers the function that ends the alerts. */
export function registerAttackAlerts({ transport }: { transport: Pick<LineTransport, 'send'> }): () => void {
  return onNewAttackEvent(
    quietly((event) => {
      const message = buildAttackAlertMessage(event);
      if (message) transport.send(message);
    }),
  );
}

function buildAttackAlertMessage({ newAttackCount, villageName, arrival }: NewAttackEvent): AttackAlertMessage | null {
  if (!Number.isInteger(newAttackCount) || newAttackCount <= 0) return null;
  const name = villageName?.replace(BLANKS_AND_CONTROLS, ' ').trim();
  return Object.freeze({
    type: ATTACK_ALERT_MESSAGE_TYPE,
    kind: ATTACK_ALERT_KIND,
    count: Math.min(newAttackCount, MOST_COUNTED),
    villageName: name && !URL_SCHEME.test(name) ? name.slice(0, LONGEST_NAME) : null,
    arrival: CLOCK.exec(arrival?.trim() ?? '')?.[0] ?? null,
  });
}
