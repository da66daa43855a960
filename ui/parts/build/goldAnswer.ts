/*
 * Asks the host for the gold settings and turns a rejected call or an absent answer into a failure
 * object, so that the caller reads one kind of result.
 */
import type { BuildGoldSettingsAnswer } from '../../../src/control/build/goldCommands.ts';
import type { CommandObject } from '../../../src/control/commandObjectTypes.ts';
import { fieldsOf } from '../fields.ts';

/** A host that has no such settings, or fails, answers with less. */
export type GoldAnswer = Partial<BuildGoldSettingsAnswer> & { message?: string };

export async function loadBuildGoldSettings(
  commands: Pick<CommandObject, 'getBuildGoldSettings'>,
): Promise<GoldAnswer> {
  return (await commands.getBuildGoldSettings().catch(toFailure)) ?? toFailure(null);
}

export function toFailure(thrown: unknown): { success: false; error: string; message?: string } {
  const { message } = fieldsOf(thrown);
  // Spreading false adds nothing, so the message is left out entirely when there is no text for
  // it.
  return { success: false, error: 'unknown-error', ...(typeof message === 'string' && { message }) };
}
