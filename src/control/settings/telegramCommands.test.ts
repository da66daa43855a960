/*
 * Runs the Telegram token commands against a real credential store in a fresh temporary folder,
 * with a toy cipher and a bot token already set in the environment. The first test follows one
 * saved token while it is readable, then unreadable, then cleared; the table walks through
 * refusals and checks that each leaves the folder empty. Both get their commands from one helper,
 * which lets a case replace parts of the cipher or single dependencies.
 */
import { mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { createConfig } from '../../config/config.ts';
import { createTelegramBotToken } from '../../modules/notifications/telegramBotToken.ts';
import { createTelegramCredentialStore } from '../../modules/notifications/telegramCredentialStore.ts';
import { createTelegramNotifier } from '../../modules/notifications/telegramNotifier.ts';
import { expectMode } from '../../modules/storage/fileMode.fixture.ts';
import type { CredentialCipher } from '../../modules/storage/sealedText.ts';
import { createTelegramCommands, type TelegramCommandsDeps } from './telegramCommands.ts';
import { NO_SHARED_SETTINGS } from './unshared.fixture.ts';

const TOKEN = `123:${'a'.repeat(30)}`;
const ENVIRONMENT_TOKEN = `456:${'b'.repeat(30)}`;
/**
 * Inverting every bit undoes itself, so one function both seals and opens: 97 becomes 158, and 158
 * becomes 97 again. The sealed bytes thus differ from the plain text.
 */
const flip = (bytes: Buffer) => Buffer.from(bytes.map((byte) => ~byte));
const AWAY = { isAvailable: () => ({ ok: false, code: 'away' }) };

type Changes = { cipher?: Partial<CredentialCipher>; deps?: Partial<TelegramCommandsDeps> };

function open(changes: Changes = {}) {
  const folder = mkdtempSync(join(tmpdir(), 'telegram-token-'));
  const cipher: CredentialCipher = {
    isAvailable: () => ({ ok: true, code: 'ready' }),
    encrypt: (text) => flip(Buffer.from(text)),
    decrypt: (sealed) => flip(sealed).toString(),
    ...changes.cipher,
  };
  // With a token in the environment the config is not empty at the start, so a test can tell a
  // saved token taking over from one falling back.
  const config = createConfig({ TELEGRAM_BOT_TOKEN: ENVIRONMENT_TOKEN });
  const store = createTelegramCredentialStore(() => folder, cipher);
  const commands = createTelegramCommands({
    store,
    guard: { refuseChange: () => null },
    shared: NO_SHARED_SETTINGS,
    botToken: createTelegramBotToken(config, store),
    notifier: createTelegramNotifier(config),
    ...changes.deps,
  });
  // The cipher handed out is the very object the store holds, so a test can change it after the
  // commands are built.
  return { ...commands, folder, cipher, config, file: join(folder, 'telegram-credentials.json') };
}

beforeEach(() => {
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});

test("a saved token wins over the environment's for as long as it is there and can be read", () => {
  const { config, file, cipher, ...commands } = open();
  // The spaces around the token are dropped on saving, as the config then holds it without them.
  expect(commands.setTelegramBotTokenCommand(` ${TOKEN} `)).toMatchObject({ status: { source: 'saved', saved: true } });
  expect(config.telegram.botToken).toBe(TOKEN);
  expect(readFileSync(file, 'utf8')).toMatch(/\}\n$/);
  expectMode(file, 0o600);

  // From here the cipher answers as unavailable while the file stays, so the token still counts as
  // saved but the environment's is in use.
  Object.assign(cipher, AWAY);
  expect(commands.getTelegramBotTokenStatusCommand().status).toEqual({
    source: 'environment',
    saved: true,
    savedUnreadable: true,
    environmentAvailable: true,
    secureStorageAvailable: false,
  });
  // A record of another version no longer counts as saved, yet clearing still removes its file.
  // The replacement matches the exact spacing of the stored JSON.
  writeFileSync(file, readFileSync(file, 'utf8').replace('"recordVersion": 1', '"recordVersion": 2'));
  expect(commands.getTelegramBotTokenStatusCommand().status.saved).toBe(false);
  expect(commands.clearTelegramBotTokenCommand()).toMatchObject({ success: true });
  expect([config.telegram.botToken, readdirSync(commands.folder)]).toEqual([ENVIRONMENT_TOKEN, []]);
});

// The first token has 29 characters after the colon instead of 30. In the seal case the cipher
// hands back the plain bytes, which is refused although decrypting them would give the token
// again.
test.each<[string, string, Changes]>([
  ['invalid-telegramBotToken', TOKEN.slice(0, -1), {}],
  ['invalid-telegramBotToken', `${TOKEN}/../other`, {}],
  ['telegram-token-secure-storage-unavailable', TOKEN, { cipher: AWAY }],
  ['telegram-token-seal-failed', TOKEN, { cipher: { encrypt: (text) => Buffer.from(text), decrypt: String } }],
  ['refused', TOKEN, { deps: { guard: { refuseChange: () => ({ success: false, error: 'refused', message: '' }) } } }],
  [
    'shared-settings-not-permitted',
    TOKEN,
    { deps: { shared: { ...NO_SHARED_SETTINGS, isSharedModeActive: () => true, mayEdit: () => false } } },
  ],
])('%s: nothing is written', (error, token, changes) => {
  const { setTelegramBotTokenCommand, folder } = open(changes);
  expect(setTelegramBotTokenCommand(token)).toMatchObject({ success: false, error });
  expect(readdirSync(folder)).toEqual([]);
});
