/*
 * Holds the Polish texts for moving settings between computers through a file. They follow the
 * user from choosing a file, through a confirmation that lists its contents and immediate effects,
 * to the result or an error. A separate group covers settings tied to one game world, explaining
 * why they stay as they are on this computer. Several sentences promise specific behaviour, such
 * as a backup before the import and login data staying out of the file, so they need checking
 * whenever the transfer itself changes.
 */
import type { settingsTransfer as english } from '../en/settingsTransfer.ts';

/**
 * The two write failures differ in what the user must do: `writeFailedRolledBack` says the old
 * settings are back, whereas `writeFailedPartial` says some may not be and asks the user to import
 * `backupFileName`. Two village texts are enough because "dla" takes the genitive: "dla 1 osady",
 * then "dla 2 osad" and "dla 5 osad" alike. Template counts stand after colons to avoid agreement:
 * total 5, added 3 and replaced 2 read "Szablony BUILD: 5 (nowe: 3, … 2)". `targetsByVillageId`
 * appears under both `worldBound` and `liveImpact`; keep the two labels identical. The AutoDodge
 * modes keep their English identifier before the Polish gloss.
 */
export const settingsTransfer: Record<keyof typeof english, string> = {
  'settingsTransfer.title': 'Przenoszenie ustawień',
  'settingsTransfer.intro':
    'Zapisz ustawienia TALOVEN do pliku albo wczytaj wyeksportowane z innego komputera. Login do Travian i sesja przeglądarki nigdy nie trafiają do pliku.',
  'settingsTransfer.export': 'Eksportuj ustawienia',
  'settingsTransfer.import': 'Importuj ustawienia',
  'settingsTransfer.confirm.title': 'Zaimportować te ustawienia?',
  'settingsTransfer.confirm.file': 'Plik',
  'settingsTransfer.confirm.exportedAt': 'Data eksportu',
  'settingsTransfer.confirm.appVersion': 'Wyeksportowano z wersji TALOVEN',
  'settingsTransfer.confirm.schemaVersion': 'Wersja formatu',
  'settingsTransfer.confirm.includes': 'Zawiera',
  'settingsTransfer.confirm.note':
    'Najpierw powstaje kopia zapasowa bieżących ustawień. Zaimportowane wartości działają od razu. Włączniki farmienia, NPC i AutoDodge na tym komputerze się nie zmieniają. Szablony BUILD, które są tylko na tym komputerze, zostają.',
  'settingsTransfer.confirm.apply': 'Importuj te ustawienia',
  'settingsTransfer.confirm.cancel': 'Anuluj',
  'settingsTransfer.exportSuccess': 'Ustawienia wyeksportowano do {{filePath}}.',
  'settingsTransfer.importSuccess':
    'Ustawienia zaimportowano; restart nie jest potrzebny. Poprzednie ustawienia zapisano jako {{backupFileName}}.',
  'settingsTransfer.unknown': 'nieznane',
  'settingsTransfer.nothingChanged': 'Nic nie zostało zmienione.',
  'settingsTransfer.section.general': 'Ogólne (język)',
  'settingsTransfer.section.farm': 'Farmienie',
  'settingsTransfer.section.npcExchange': 'Wymiana NPC',
  'settingsTransfer.section.attackProtection': 'Ochrona, AutoDodge i powiadomienia',
  'settingsTransfer.section.buildTemplates': 'Szablony BUILD',
  'settingsTransfer.section.buildTemplatesCount':
    'Szablony BUILD: {{total}} (nowe: {{added}}, zastępujące szablon o tym samym ID: {{replaced}})',
  'settingsTransfer.section.buildTemplatesEmpty': 'Szablony BUILD: brak w tym pliku',
  'settingsTransfer.error.fileTooLarge': 'Ten plik jest za duży jak na plik ustawień TALOVEN.',
  'settingsTransfer.error.fileUnreadable':
    'Nie udało się odczytać wybranego pliku. Wybierz plik ustawień TALOVEN i spróbuj ponownie.',
  'settingsTransfer.error.invalidFile': 'To nie jest prawidłowy plik ustawień TALOVEN.',
  'settingsTransfer.error.unsupportedVersion':
    'Ten plik powstał w nowszej wersji TALOVEN. Zaktualizuj TALOVEN i spróbuj ponownie.',
  'settingsTransfer.error.unsupportedField':
    'Ten plik zawiera dane, których nie można zaimportować, np. dane urządzenia lub logowania.',
  'settingsTransfer.error.currentUnreadable': 'Nie udało się odczytać bieżących ustawień, więc import przerwano.',
  'settingsTransfer.error.notPending': 'Ten import nie jest już aktualny. Wybierz plik ustawień ponownie.',
  'settingsTransfer.error.backupFailed': 'Nie udało się zapisać kopii bieżących ustawień, więc import przerwano.',
  'settingsTransfer.error.writeFailedRolledBack':
    'Nie udało się dokończyć importu, więc przywrócono poprzednie ustawienia. Kopię zapisano też jako {{backupFileName}}.',
  'settingsTransfer.error.writeFailedPartial':
    'Nie udało się dokończyć importu i część ustawień mogła nie zostać przywrócona. Poprzednie ustawienia zapisano jako {{backupFileName}}; zaimportuj ten plik, aby je przywrócić.',
  'settingsTransfer.error.previewFailed': 'Nie udało się sprawdzić pliku ustawień.',
  'settingsTransfer.error.importFailed': 'Nie udało się zaimportować ustawień. Aby ponowić, wybierz plik jeszcze raz.',
  'settingsTransfer.error.exportCurrentUnreadable':
    'Nie udało się odczytać bieżących ustawień, więc niczego nie wyeksportowano. Spróbuj ponownie.',
  'settingsTransfer.error.exportWriteFailed':
    'Nie udało się zapisać pliku ustawień. Wybierz inny folder i spróbuj ponownie.',
  'settingsTransfer.error.exportFailed': 'Nie udało się wyeksportować ustawień. Spróbuj ponownie.',
  'settingsTransfer.error.worldChanged': 'Po wybraniu pliku zmienił się świat gry. Wybierz plik ustawień ponownie.',
  'settingsTransfer.error.sharedWorkspace':
    'Na wspólnym koncie import pliku ustawień jest niedostępny. Zmieniaj ustawienia na ich stronach; każdy zapis trafia do wszystkich uczestników.',
  'settingsTransfer.worldBound.kept': 'Na tym komputerze pozostaną bez zmian:',
  'settingsTransfer.worldBound.differentWorld':
    'Ustawienia tej kopii związane ze światem dotyczą innego świata Travian i nie zostaną zaimportowane.',
  'settingsTransfer.worldBound.sourceWorldUnknown':
    'Ta kopia nie podaje, z którego świata Travian pochodzi, więc ustawienia związane ze światem nie zostaną zaimportowane.',
  'settingsTransfer.worldBound.currentWorldUnknown':
    'Na tym komputerze nie wybrano jeszcze świata Travian, więc ustawienia tej kopii związane ze światem nie zostaną zaimportowane.',
  'settingsTransfer.worldBound.notApplied': 'Ustawienia tej kopii związane ze światem nie zostaną zaimportowane.',
  'settingsTransfer.worldBound.field.targetsByVillageId': 'Współrzędne uniku AutoDodge',
  'settingsTransfer.worldBound.field.yellowSwordFarmListNames': 'Listy farm z dozwolonymi żółtymi mieczami',
  'settingsTransfer.liveImpact.title': 'Te zmiany zadziałają zaraz po imporcie',
  'settingsTransfer.liveImpact.field.targetsByVillageId': 'Współrzędne uniku AutoDodge',
  'settingsTransfer.liveImpact.field.sendAllEnabled': 'Farmienie: wysyłaj wszystko',
  'settingsTransfer.liveImpact.field.sendAllStartMode': 'Farmienie: jak wysyłać wszystko',
  'settingsTransfer.liveImpact.field.dailyMaxSpendGold': 'Wymiana NPC: dzienny limit złota',
  'settingsTransfer.liveImpact.field.attackDetectionEnabled': 'Attack Detection',
  'settingsTransfer.liveImpact.field.autoDodgeMode': 'Tryb AutoDodge',
  'settingsTransfer.liveImpact.field.telegramEnabled': 'Powiadomienia Telegram',
  'settingsTransfer.liveImpact.field.telegramChatIds': 'Odbiorcy powiadomień Telegram',
  'settingsTransfer.value.noLimit': 'bez limitu',
  'settingsTransfer.value.gold': '{{amount}} złota',
  'settingsTransfer.value.none': 'brak',
  'settingsTransfer.value.villagesOne': 'dla 1 osady',
  'settingsTransfer.value.villages': 'dla {{count}} osad',
  'settingsTransfer.autoDodgeMode.prepareOnly': 'prepare-only (tylko wypełnia formularz)',
  'settingsTransfer.autoDodgeMode.confirmDryRun': 'confirm-dry-run (potwierdza bez wysyłania)',
  'settingsTransfer.autoDodgeMode.live': 'live (naprawdę wysyła wojska)',
};
