/**
 * Words the export and import of a settings file, from the question before the import to its
 * result. Failure texts differ by what became of the current settings: stopped before writing,
 * restored after a failed write, or perhaps only partly restored. The last two name the backup
 * file, so they need its name filled in. World-bound settings have their own reasons for being
 * left out, and changes with immediate effect are labelled separately. One village has a text
 * without a number, and 3 villages give "for 3 villages". Counts of 5, 3 and 2 read "BUILD
 * templates: 5 (new: 3, replacing one with the same ID: 2)".
 */
export const settingsTransfer = {
  'settingsTransfer.title': 'Settings transfer',
  'settingsTransfer.intro':
    'Save your TALOVEN settings to a file, or load settings exported from another computer. Your Travian login and browser session are never included.',
  'settingsTransfer.export': 'Export settings',
  'settingsTransfer.import': 'Import settings',
  'settingsTransfer.confirm.title': 'Import these settings?',
  'settingsTransfer.confirm.file': 'File',
  'settingsTransfer.confirm.exportedAt': 'Exported on',
  'settingsTransfer.confirm.appVersion': 'Exported from TALOVEN version',
  'settingsTransfer.confirm.schemaVersion': 'Format version',
  'settingsTransfer.confirm.includes': 'Includes',
  'settingsTransfer.confirm.note':
    'Your current settings are backed up first. Imported values take effect immediately. Farm, NPC and AutoDodge on/off switches on this computer are not changed. BUILD templates that exist only on this computer are kept.',
  'settingsTransfer.confirm.apply': 'Import these settings',
  'settingsTransfer.confirm.cancel': 'Cancel',
  'settingsTransfer.exportSuccess': 'Settings exported to {{filePath}}.',
  'settingsTransfer.importSuccess':
    'Settings imported; no restart is needed. Your previous settings were backed up as {{backupFileName}}.',
  'settingsTransfer.unknown': 'unknown',
  'settingsTransfer.nothingChanged': 'Nothing was changed.',
  'settingsTransfer.section.general': 'General (language)',
  'settingsTransfer.section.farm': 'Farm',
  'settingsTransfer.section.npcExchange': 'NPC exchange',
  'settingsTransfer.section.attackProtection': 'Attack protection, AutoDodge and notifications',
  'settingsTransfer.section.buildTemplates': 'BUILD templates',
  'settingsTransfer.section.buildTemplatesCount':
    'BUILD templates: {{total}} (new: {{added}}, replacing one with the same ID: {{replaced}})',
  'settingsTransfer.section.buildTemplatesEmpty': 'BUILD templates: none in this file',
  'settingsTransfer.error.fileTooLarge': 'This file is too large for a TALOVEN settings file.',
  'settingsTransfer.error.fileUnreadable':
    'The chosen file could not be read. Choose a TALOVEN settings file and try again.',
  'settingsTransfer.error.invalidFile': 'This is not a valid TALOVEN settings file.',
  'settingsTransfer.error.unsupportedVersion':
    'This file was made by a newer version of TALOVEN. Update TALOVEN and try again.',
  'settingsTransfer.error.unsupportedField':
    'This file holds data that cannot be imported, such as device or login data.',
  'settingsTransfer.error.currentUnreadable': 'Your current settings could not be read, so the import was stopped.',
  'settingsTransfer.error.notPending': 'This import is no longer ready. Choose the settings file again.',
  'settingsTransfer.error.backupFailed':
    'A backup of your current settings could not be saved, so the import was stopped.',
  'settingsTransfer.error.writeFailedRolledBack':
    'The import could not be completed, so your previous settings were restored. A backup was also saved as {{backupFileName}}.',
  'settingsTransfer.error.writeFailedPartial':
    'The import could not be completed, and some settings may not have been restored. Your previous settings were backed up as {{backupFileName}}; import that file to restore them.',
  'settingsTransfer.error.previewFailed': 'The settings file could not be checked.',
  'settingsTransfer.error.importFailed': 'The settings could not be imported. Choose the settings file again to retry.',
  'settingsTransfer.error.exportCurrentUnreadable':
    'Your current settings could not be read, so nothing was exported. Try again.',
  'settingsTransfer.error.exportWriteFailed':
    'The settings file could not be saved. Choose another folder and try again.',
  'settingsTransfer.error.exportFailed': 'The settings could not be exported. Try again.',
  'settingsTransfer.error.worldChanged':
    'The selected game world changed after the file was chosen. Choose the settings file again.',
  'settingsTransfer.error.sharedWorkspace':
    'Importing a settings file is unavailable in a shared account. Change the settings on their pages; each Save is shared with every member.',
  'settingsTransfer.worldBound.kept': 'Kept as they are on this computer:',
  'settingsTransfer.worldBound.differentWorld':
    'The world-bound settings of this backup belong to another Travian world and will not be imported.',
  'settingsTransfer.worldBound.sourceWorldUnknown':
    'This backup does not say which Travian world it comes from, so world-bound settings will not be imported.',
  'settingsTransfer.worldBound.currentWorldUnknown':
    'No Travian game world has been selected on this computer yet, so the world-bound settings of this backup will not be imported.',
  'settingsTransfer.worldBound.notApplied': 'The world-bound settings of this backup will not be imported.',
  'settingsTransfer.worldBound.field.targetsByVillageId': 'AutoDodge escape coordinates',
  'settingsTransfer.worldBound.field.yellowSwordFarmListNames': 'Farm Lists allowed for yellow swords',
  'settingsTransfer.liveImpact.title': 'These changes take effect as soon as you import',
  'settingsTransfer.liveImpact.field.targetsByVillageId': 'AutoDodge escape coordinates',
  'settingsTransfer.liveImpact.field.sendAllEnabled': 'Farm: Send All',
  'settingsTransfer.liveImpact.field.sendAllStartMode': 'Farm: Send All start mode',
  'settingsTransfer.liveImpact.field.dailyMaxSpendGold': 'NPC exchange: daily gold limit',
  'settingsTransfer.liveImpact.field.attackDetectionEnabled': 'Attack Detection',
  'settingsTransfer.liveImpact.field.autoDodgeMode': 'AutoDodge mode',
  'settingsTransfer.liveImpact.field.telegramEnabled': 'Telegram notifications',
  'settingsTransfer.liveImpact.field.telegramChatIds': 'Telegram notification recipients',
  'settingsTransfer.value.noLimit': 'no limit',
  'settingsTransfer.value.gold': '{{amount}} gold',
  'settingsTransfer.value.none': 'none',
  'settingsTransfer.value.villagesOne': 'for 1 village',
  'settingsTransfer.value.villages': 'for {{count}} villages',
  'settingsTransfer.autoDodgeMode.prepareOnly': 'prepare-only (only fills in the form)',
  'settingsTransfer.autoDodgeMode.confirmDryRun': 'confirm-dry-run (confirms without sending)',
  'settingsTransfer.autoDodgeMode.live': 'live (really sends the troops)',
};
