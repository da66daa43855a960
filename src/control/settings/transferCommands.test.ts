/*
 * Takes one export and one import through changing conditions, using a test device and a real
 * guard. Inspection, sharing and blocked storage are switched in turn on the same commands, so the
 * test also shows that a token refused under one condition can still be applied later.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { createInspectionPolicy } from '../../application/inspectionPolicy.ts';
import { createDevice, succeeded } from '../../modules/settingsTransfer/device.fixture.ts';
import { storagePersistencePolicy } from '../../modules/storage/persistencePolicy.ts';
import { createSettingsCommandGuard } from './settingsGuard.ts';
import { createTransferCommands } from './transferCommands.ts';

test('inspection mode leaves only the export, a shared workspace all but the apply; a refused token stays good', async () => {
  const device = createDevice();
  const path = join(device.root, 'export.json');
  // The closures below read these flags at each call, so changing one affects the commands already
  // built.
  const state = { isInspected: true, isShared: true, isBlocked: false };
  const reloadCombineVillageVisits = vi.fn();
  const commands = createTransferCommands({
    transfer: device.transfer,
    guard: createSettingsCommandGuard({
      inspectionPolicy: createInspectionPolicy({ isInspectionModeActive: () => state.isInspected }),
      persistencePolicy: { ...storagePersistencePolicy, isPersistenceBlocked: () => state.isBlocked },
    }),
    dialogs: {
      async saveText({ text }) {
        writeFileSync(path, text);
        return 'export.json';
      },
      // Chooses the file the export has written, so the export has to run before any preview gets
      // this far.
      chooseFile: async () => path,
    },
    isWorkspaceShared: () => state.isShared,
    reloadCombineVillageVisits,
  });

  expect(await commands.exportSettingsCommand()).toEqual({ success: true, fileName: 'export.json' });
  expect(await commands.previewSettingsImportCommand()).toMatchObject({ error: 'inspection-mode-active' });
  // Any token will do here, as the guard refuses before the token is looked at.
  expect(commands.applySettingsImportCommand('any')).toMatchObject({ error: 'inspection-mode-active' });
  state.isInspected = false;
  // The workspace is still shared at this point: a preview is allowed there, and only the apply is
  // refused.
  const { token } = succeeded(await commands.previewSettingsImportCommand());
  expect(commands.applySettingsImportCommand(token)).toMatchObject({ error: 'shared-settings-import-unavailable' });
  state.isShared = false;
  state.isBlocked = true;
  // Blocked storage stops the export too, which inspection mode had let through.
  for (const answer of [await commands.exportSettingsCommand(), commands.applySettingsImportCommand(token)]) {
    expect(answer).toMatchObject({ error: expect.stringMatching(/^storage-persistence-blocked-/) });
  }
  state.isBlocked = false;
  expect(reloadCombineVillageVisits).not.toHaveBeenCalled();
  // The same token has been refused twice by now, once for sharing and once for storage, and is
  // still accepted.
  expect(commands.applySettingsImportCommand(token)).toMatchObject({ success: true, restartRequired: false });
  expect(reloadCombineVillageVisits).toHaveBeenCalled();
});
