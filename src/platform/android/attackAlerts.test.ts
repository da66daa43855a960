/*
 * Tests what an attack event becomes on the transport. Each case changes some fields of an
 * ordinary event and gives only the fields in which the message then differs from the plain one;
 * null means that nothing is sent.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { emitNewAttackEvent } from '../../core/newAttackEvents.ts';
import { registerAttackAlerts } from './attackAlerts.ts';

test.each([
  [{ newAttackCount: 0 }, null],
  [{ newAttackCount: 1500 }, { count: 999 }],
  [{ villageName: ' Oak\n\t\u202eford\u0085' }, { villageName: 'Oak ford' }],
  [{ villageName: '\u0001\u2066' }, {}],
  [{ villageName: 'see HTTPS://x.test' }, {}],
  [{ villageName: 'a'.repeat(61) }, { villageName: 'a'.repeat(60) }],
  [{ arrival: ' 7:05 ' }, { arrival: '7:05' }],
  [{ arrival: '17:05:59' }, { arrival: '17:05:59' }],
  [{ arrival: '7:05 pm' }, {}],
  [{ arrival: '117:05' }, {}],
])('an attack with %j is told as %j', (event, told) => {
  const send = vi.fn();
  // Registering returns the function that ends the alerts, so no case leaves a listener to the
  // next.
  onTestFinished(registerAttackAlerts({ transport: { send } }));
  emitNewAttackEvent({ newAttackCount: 2, at: 1, villageName: null, arrival: null, ...event });
  const plain = { type: 'alert', kind: 'new-attack', count: 2, villageName: null, arrival: null };
  expect(send.mock.calls).toEqual(told ? [[{ ...plain, ...told }]] : []);
});
