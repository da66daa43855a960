import type { SessionSetupState } from '../../../src/modules/session/sessionSetup.ts';
import type { TextKey } from '../../i18n/dictionaries.ts';
import type { Line } from '../../i18n/translate.ts';

type Worlds = SessionSetupState['worlds'];
type WorldNames = Pick<Worlds[number], 'wuid' | 'name' | 'avatarName' | 'role'>;
/** A newer back end may name a reason that this page has no words for. */
type Diagnosis = { reason: string; rawCardCount: number; matchedCount: number; url: string };
type WorldContext = { reason: string; authoritative: boolean; boundHost: string | null };

const SESSION_SETUP_DIAGNOSIS_KEYS: Readonly<Record<string, TextKey>> = {
  ok: 'sessionSetup.diagnosis.ok',
  'world-list-empty': 'sessionSetup.diagnosis.worldListEmpty',
  'world-list-container-missing': 'sessionSetup.diagnosis.containerMissing',
  'world-list-not-settled': 'sessionSetup.diagnosis.notSettled',
  'discovery-page-unavailable': 'sessionSetup.diagnosis.pageUnavailable',
  'discovery-context-destroyed': 'sessionSetup.diagnosis.contextDestroyed',
  'discovery-evaluation-failed': 'sessionSetup.diagnosis.evaluationFailed',
};

const SESSION_SETUP_WORLD_CONTEXT_KEYS: Readonly<Record<string, TextKey>> = {
  'workspace-world-unbound': 'sessionSetup.worldContext.unbound',
  'selected-world-foreign-workspace': 'sessionSetup.worldContext.foreignWorkspace',
  'selected-world-unscoped': 'sessionSetup.worldContext.unscoped',
  'selected-world-host-mismatch': 'sessionSetup.worldContext.hostMismatch',
  'entered-world-host-mismatch': 'sessionSetup.worldContext.enteredHostMismatch',
};

const NOT_GIVEN = '-';

export function formatWorldOptionLabel({ name, wuid }: WorldNames): string {
  return name || wuid || 'Unknown world';
}

export function formatWorldOptionAvatar({ avatarName }: WorldNames): string {
  return avatarName || NOT_GIVEN;
}

export function formatWorldOptionRole({ role }: WorldNames): string {
  return role?.trim() ?? '';
}

/** What the owner has to do; a single world says it by itself. */
export function describeChoice({ worlds, diagnosis }: Pick<SessionSetupState, 'worlds' | 'diagnosis'>): TextKey | null {
  if (worlds.length > 1) return 'sessionSetup.subtitle';
  const canOpenByHand = worlds.length === 0 && diagnosis?.reason === 'world-list-container-missing';
  return canOpenByHand ? 'sessionSetup.openWorldByHand' : null;
}

/** What the search for worlds saw in the lobby. */
export function describeDiscovery(diagnosis: Diagnosis | null): Line {
  if (!diagnosis?.reason) return { key: 'sessionSetup.diagnosis.unavailable' };
  const { reason, rawCardCount, matchedCount, url } = diagnosis;
  return {
    key: SESSION_SETUP_DIAGNOSIS_KEYS[reason] ?? 'sessionSetup.diagnosis.unknown',
    values: { reason, cards: rawCardCount, matched: matchedCount, url: url || NOT_GIVEN },
  };
}

/** Why the world that was saved is not played; null where there is nothing to explain. */
export function describeWorldContext(context: WorldContext | null): Line | null {
  if (!context?.authoritative || !context.reason || context.reason === 'no-selected-world') return null;
  return {
    key: SESSION_SETUP_WORLD_CONTEXT_KEYS[context.reason] ?? 'sessionSetup.worldContext.unknown',
    values: { reason: context.reason, boundHost: context.boundHost || NOT_GIVEN },
  };
}
