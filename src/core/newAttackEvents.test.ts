import { expect, test } from 'vitest';
import { emitNewAttackEvent, type NewAttackEvent, onNewAttackEvent } from './newAttackEvents.ts';

test('everybody hears of an attack in turn, until he leaves', () => {
  const attack: NewAttackEvent = { newAttackCount: 1, at: 1_000, villageName: null, arrival: null };
  const heard: [who: string, event: NewAttackEvent][] = [];
  const leave = onNewAttackEvent((event) => heard.push(['page', event]));
  const leaveToo = onNewAttackEvent((event) => heard.push(['phone', event]));

  emitNewAttackEvent(attack);
  leave();
  emitNewAttackEvent(attack);
  leaveToo();

  expect(heard.map(([who]) => who)).toEqual(['page', 'phone', 'phone']);
  for (const [, event] of heard) expect(event).toBe(attack);
});
