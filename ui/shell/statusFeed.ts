import type { CommandObject } from '../../src/control/commandObjectTypes.ts';
import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import { unlessRefused } from '../parts/fields.ts';
import { createIsolation } from '../parts/isolated.ts';

type DrawStatus = (status: StatusSnapshot | null) => void;

/** The page's one copy of the back end's state, and everybody who draws from it. */
export type StatusFeed = {
  /** Null before the first answer. */
  current(): StatusSnapshot | null;
  /** Asks the back end and draws everything from its answer; without one everything stays as it is. */
  refresh(): Promise<void>;
  /** Draws everything from the last answer. */
  redraw(): void;
  /** Drawn in the order of registration, shown or not. */
  onDraw(name: string, draw: DrawStatus): void;
};

export function createStatusFeed({ getBotStatus }: Pick<CommandObject, 'getBotStatus'>): StatusFeed {
  const drawn: { name: string; draw: DrawStatus }[] = [];
  const isolated = createIsolation('Drawing');
  let lastStatus: StatusSnapshot | null = null;
  let asked = 0;
  let applied = 0;

  return {
    current: () => lastStatus,
    refresh: refreshStatus,
    redraw: () => applyStatus(lastStatus),
    onDraw(name, draw) {
      drawn.push({ name, draw });
    },
  };

  async function refreshStatus(): Promise<void> {
    asked += 1;
    const number = asked;
    const answer = await getBotStatus().then(unlessRefused, () => null);
    // Answers may overtake each other: an older one never replaces a newer.
    if (!answer || number < applied) return;
    applied = number;
    applyStatus(answer);
  }

  function applyStatus(status: StatusSnapshot | null): void {
    lastStatus = status;
    for (const { name, draw } of drawn) isolated(name, () => draw(status));
  }
}
