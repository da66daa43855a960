/*
 * Supplies the German sentences for refused commands, keyed like the English table. The type-only
 * import lends just its key set and is erased at run time, so the English text is not loaded
 * through it.
 */
import type { command as english } from '../en/command.ts';

/**
 * The Record type makes a missing key a compile error, and a key unknown to the English table is
 * rejected too. Wording is unchecked: „Bot stoppen“ is quoted as a literal, so renaming that
 * control means editing this sentence by hand.
 */
export const command: Record<keyof typeof english, string> = {
  'command.refusal.sharedPending':
    'Der gemeinsame Account ist noch nicht bestätigt, deshalb lassen sich Module vorerst nur ausschalten.',
  'command.refusal.sharedConflict':
    'Die Einstellungen wurden auf einem anderen Gerät geändert. Du siehst den aktuellen Stand; ändere noch einmal, falls du das weiterhin willst.',
  'command.refusal.sharedNotPermitted':
    'Der Besitzer hat dir nicht erlaubt, gemeinsame Einstellungen oder Module zu ändern.',
  'command.refusal.sharedUnreachable':
    'Der gemeinsame Account war nicht erreichbar, es wurde nichts geändert. „Bot stoppen“ stoppt weiterhin dieses Gerät.',
  'command.refusal.sharedUnavailable':
    'Gemeinsame Modulsteuerung gibt es auf diesem Server noch nicht; der Schalter wirkt nur auf diesem Gerät.',
  'command.refusal.sharedFailed': 'Der gemeinsame Stand der Module konnte nicht geändert werden.',
  'command.refusal.botNotReady': 'Starte zuerst den Bot auf diesem Gerät.',
  'command.refusal.executorNotHeld':
    'Gerade spielt ein anderes Gerät. Nur das Gerät mit der Kontrolle greift ins Spiel ein; übernimm sie auf der DUAL-Seite.',
  'command.refusal.notReady': 'Die App ist noch nicht spielbereit (Speicher oder Start noch nicht fertig).',
  'command.refusal.moduleUnsupported': 'Der TALOVEN-Server unterstützt dieses Modul noch nicht, deshalb bleibt es aus.',
};
