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
