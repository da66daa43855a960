import { vi } from 'vitest';
import { openBrowser } from '../../../../world/controlPlane/browser.ts';
import type { ControlPlane } from '../../../../world/controlPlane/controlPlane.ts';
import type { Device } from '../../../../world/controlPlane/model.ts';
import type { DeviceAuthService } from '../../../modules/workspace/deviceAuthService.ts';
import { createWebAccessOperations, type WebAccessDeps } from './webAccessOperations.ts';

export const WEB_PASSWORD = 'a long web password';

/** The real operations of a device, whose owner confirms everything and whose messenger works. */
export function openWebAccess(plane: ControlPlane, { member }: Device, deviceAuth: DeviceAuthService) {
  const confirm = vi.fn<WebAccessDeps['confirm']>(async () => true);
  const sendTelegram = vi.fn<WebAccessDeps['sendTelegram']>(async () => ({ success: true }));
  const operations = createWebAccessOperations({ deviceAuth, confirm, sendTelegram, getRole: () => member.role });
  const username = member.name.toLowerCase();

  return { operations, confirm, sendTelegram, open, knock };

  /** As the owner: a password, and both switches on. */
  async function open(): Promise<void> {
    await operations.setCredential({ username, password: WEB_PASSWORD });
    await operations.setSwitches({ viewEnabled: true, controlEnabled: true });
  }

  /** A browser that waits for approval. */
  async function knock(label?: string) {
    const browser = openBrowser(plane, label);
    const { sessionId } = await browser.signIn(username, WEB_PASSWORD);
    return { browser, sessionId: String(sessionId) };
  }
}
