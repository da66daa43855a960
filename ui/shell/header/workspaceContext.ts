import { setHidden, setTitle, showText } from '../../parts/draw.ts';
import { byId } from '../../parts/elements.ts';
import { fieldsOf, filledText } from '../../parts/fields.ts';
import { joinFacts } from '../../parts/format.ts';
import type { Page } from '../page.ts';

const READ_EVERY_MS = 15_000;

/** Names the shared workspace and the game world that this device works for. */
export function startWorkspaceContext({ status, loaded, commands: { getWorkspaceContext } }: Page): void {
  let isReading = false;

  const read = async () => {
    if (isReading) return;
    isReading = true;
    const context = await getWorkspaceContext().catch(() => null);
    isReading = false;
    if (!context) return;
    const { isPractice } = fieldsOf(context);
    loaded.isPractice = typeof isPractice === 'boolean' ? isPractice : null;
    draw(context);
    drawGameKind();
  };
  const drawGameKind = () => {
    const { isPractice } = loaded;
    setHidden(byId('gameKind'), isPractice === null || status.current()?.bot.state === 'running');
    setHidden(byId('gameKindReal'), isPractice === true);
    for (const id of ['gameKindPractice', 'gameKindWay']) setHidden(byId(id), isPractice !== true);
  };
  status.onDraw('game kind', drawGameKind);
  window.setInterval(read, READ_EVERY_MS);
  void read();
}

function draw(context: unknown): void {
  const { workspaceName, worldHost } = fieldsOf(context);
  const workspace = filledText(workspaceName);
  const world = filledText(worldHost);
  const pill = byId('shellContextPill');
  showText(byId('shellContextWorkspace'), workspace);
  showText(byId('shellContextWorld'), world);
  setTitle(pill, joinFacts(workspace, world));
  setHidden(pill, !workspace && !world);
}
