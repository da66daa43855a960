import { resolveServerKey } from '../../game/serverKey.ts';
import { asFilledText } from '../../utils/readers.ts';
import type { DataHub } from './dataHub.ts';

/** What writes into the hub or reads from it does so for the world that is selected, and for no other. */
export type HubAccess = { hub: DataHub; getSelectedGameWorldUrl: () => string | null };

export function selectedServerKey({ getSelectedGameWorldUrl }: HubAccess): string | null {
  const url = asFilledText(getSelectedGameWorldUrl());
  return url && resolveServerKey(url);
}

/** The key of a host or an address, when that is the selected world's. */
export function serverKeyOfHost(access: HubAccess, host: string | null | undefined): string | null {
  const selected = selectedServerKey(access);
  return host && resolveServerKey(host) === selected ? selected : null;
}
