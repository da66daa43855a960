import type { Bot } from './rig.ts';

/** The owner stops the bot and plays another of his game worlds. */
export async function playAnotherWorld({ world, files, commands }: Bot): Promise<void> {
  await commands.stopBot();
  world.switches.set({ lobby: { worlds: 'several' } });
  files.write('config/selectedWorld.json', {});
  await commands.startBot();
  const { worlds } = await commands.getSessionSetupState();
  const other = worlds.find(({ gameWorldUrl }) => gameWorldUrl !== world.worldUrl);
  const chosen = await commands.selectGameWorld(other?.wuid ?? '');
  if (!chosen.success) throw new Error('The other world was refused.');
}

/** The owner opens another of his game worlds in the bot's own tab. Answers how many pages of it were asked for since. */
export async function openAnotherWorld({ world, tab, withPage }: Bot): Promise<() => number> {
  const countVisits = () => world.ledger.of('request').filter(({ host }) => host.startsWith('ts2.')).length;
  world.switches.set({ lobby: { worlds: 'several' } });
  await withPage(async () => {
    await tab.goto(world.lobbyUrl);
    await tab.getByRole('button', { name: 'Play now' }).last().click();
    await tab.waitForURL('**/dorf1.php');
  });
  const visits = countVisits();
  return () => countVisits() - visits;
}
