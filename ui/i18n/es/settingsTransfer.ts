/*
 * Holds the Spanish text for exporting settings to a file and importing them on another computer.
 * The messages follow the import through its stages: choosing a file, a confirmation that lists
 * its contents, notes on world-bound settings that will be left out, a warning about changes that
 * take effect at once, and finally success or a specific error. Several strings are pieces for
 * larger ones, such as the section names, field names and the value group. Texts about a finished
 * or failed write name the backup file, since that is how the user gets the earlier settings back.
 */
import type { settingsTransfer as english } from '../en/settingsTransfer.ts';

/**
 * Marker names must survive translation, as only the ids are type-checked. A file with 5
 * templates, 3 new and 2 matching an existing ID, reads "Plantillas de BUILD: 5 (nuevas: 3,
 * sustituyen a una con el mismo ID: 2)". Count 1 needs value.villagesOne, because value.villages
 * would print "para 1 aldeas". The two write failures differ in substance: writeFailedRolledBack
 * says the old settings were restored, while writeFailedPartial says some may not have been and
 * asks the user to import the backup. Both field.targetsByVillageId entries share one wording
 * under separate ids, so edit them together.
 */
export const settingsTransfer: Record<keyof typeof english, string> = {
  'settingsTransfer.title': 'Transferencia de ajustes',
  'settingsTransfer.intro':
    'Guarda tus ajustes de TALOVEN en un archivo o carga los exportados desde otro ordenador. El acceso a Travian y la sesión del navegador nunca se incluyen.',
  'settingsTransfer.export': 'Exportar ajustes',
  'settingsTransfer.import': 'Importar ajustes',
  'settingsTransfer.confirm.title': '¿Importar estos ajustes?',
  'settingsTransfer.confirm.file': 'Archivo',
  'settingsTransfer.confirm.exportedAt': 'Exportado el',
  'settingsTransfer.confirm.appVersion': 'Exportado desde la versión de TALOVEN',
  'settingsTransfer.confirm.schemaVersion': 'Versión del formato',
  'settingsTransfer.confirm.includes': 'Incluye',
  'settingsTransfer.confirm.note':
    'Primero se guarda una copia de tus ajustes actuales. Los valores importados se aplican de inmediato. Los interruptores de vacas, NPC y AutoDodge de este ordenador no cambian. Se conservan las plantillas de BUILD que solo existen en este ordenador.',
  'settingsTransfer.confirm.apply': 'Importar estos ajustes',
  'settingsTransfer.confirm.cancel': 'Cancelar',
  'settingsTransfer.exportSuccess': 'Ajustes exportados a {{filePath}}.',
  'settingsTransfer.importSuccess':
    'Ajustes importados; no hace falta reiniciar. Los anteriores se guardaron como {{backupFileName}}.',
  'settingsTransfer.unknown': 'desconocido',
  'settingsTransfer.nothingChanged': 'No se ha cambiado nada.',
  'settingsTransfer.section.general': 'General (idioma)',
  'settingsTransfer.section.farm': 'Vacas',
  'settingsTransfer.section.npcExchange': 'Intercambio NPC',
  'settingsTransfer.section.attackProtection': 'Defensa, AutoDodge y notificaciones',
  'settingsTransfer.section.buildTemplates': 'Plantillas de BUILD',
  'settingsTransfer.section.buildTemplatesCount':
    'Plantillas de BUILD: {{total}} (nuevas: {{added}}, sustituyen a una con el mismo ID: {{replaced}})',
  'settingsTransfer.section.buildTemplatesEmpty': 'Plantillas de BUILD: ninguna en este archivo',
  'settingsTransfer.error.fileTooLarge': 'Este archivo es demasiado grande para ser un archivo de ajustes de TALOVEN.',
  'settingsTransfer.error.fileUnreadable':
    'No se pudo leer el archivo elegido. Elige un archivo de ajustes de TALOVEN y vuelve a intentarlo.',
  'settingsTransfer.error.invalidFile': 'No es un archivo de ajustes de TALOVEN válido.',
  'settingsTransfer.error.unsupportedVersion':
    'Este archivo se creó con una versión más reciente de TALOVEN. Actualiza TALOVEN y vuelve a intentarlo.',
  'settingsTransfer.error.unsupportedField':
    'Este archivo contiene datos que no se pueden importar, como datos del dispositivo o de acceso.',
  'settingsTransfer.error.currentUnreadable':
    'No se pudieron leer los ajustes actuales, así que se detuvo la importación.',
  'settingsTransfer.error.notPending': 'Esta importación ya no está preparada. Vuelve a elegir el archivo de ajustes.',
  'settingsTransfer.error.backupFailed':
    'No se pudo guardar una copia de los ajustes actuales, así que se detuvo la importación.',
  'settingsTransfer.error.writeFailedRolledBack':
    'No se pudo completar la importación, así que se restauraron los ajustes anteriores. También se guardó una copia como {{backupFileName}}.',
  'settingsTransfer.error.writeFailedPartial':
    'No se pudo completar la importación y puede que algunos ajustes no se hayan restaurado. Los anteriores se guardaron como {{backupFileName}}; importa ese archivo para recuperarlos.',
  'settingsTransfer.error.previewFailed': 'No se pudo comprobar el archivo de ajustes.',
  'settingsTransfer.error.importFailed':
    'No se pudieron importar los ajustes. Vuelve a elegir el archivo para reintentarlo.',
  'settingsTransfer.error.exportCurrentUnreadable':
    'No se pudieron leer los ajustes actuales, así que no se exportó nada. Vuelve a intentarlo.',
  'settingsTransfer.error.exportWriteFailed':
    'No se pudo guardar el archivo de ajustes. Elige otra carpeta y vuelve a intentarlo.',
  'settingsTransfer.error.exportFailed': 'No se pudieron exportar los ajustes. Vuelve a intentarlo.',
  'settingsTransfer.error.worldChanged':
    'El mundo de juego cambió después de elegir el archivo. Vuelve a elegir el archivo de ajustes.',
  'settingsTransfer.error.sharedWorkspace':
    'En una cuenta compartida no se puede importar un archivo de ajustes. Cambia los ajustes en sus páginas; cada guardado se comparte con todos los miembros.',
  'settingsTransfer.worldBound.kept': 'Se quedan como están en este ordenador:',
  'settingsTransfer.worldBound.differentWorld':
    'Los ajustes de esta copia ligados al mundo pertenecen a otro mundo de Travian y no se importarán.',
  'settingsTransfer.worldBound.sourceWorldUnknown':
    'Esta copia no indica de qué mundo de Travian procede, así que no se importarán los ajustes ligados al mundo.',
  'settingsTransfer.worldBound.currentWorldUnknown':
    'En este ordenador aún no se ha elegido un mundo de Travian, así que no se importarán los ajustes de esta copia ligados al mundo.',
  'settingsTransfer.worldBound.notApplied': 'No se importarán los ajustes de esta copia ligados al mundo.',
  'settingsTransfer.worldBound.field.targetsByVillageId': 'Coordenadas de evasión de AutoDodge',
  'settingsTransfer.worldBound.field.yellowSwordFarmListNames': 'Listas de vacas que admiten espadas amarillas',
  'settingsTransfer.liveImpact.title': 'Estos cambios se aplican en cuanto importes',
  'settingsTransfer.liveImpact.field.targetsByVillageId': 'Coordenadas de evasión de AutoDodge',
  'settingsTransfer.liveImpact.field.sendAllEnabled': 'Vacas: Enviar todo',
  'settingsTransfer.liveImpact.field.sendAllStartMode': 'Vacas: cómo enviar todo',
  'settingsTransfer.liveImpact.field.dailyMaxSpendGold': 'Intercambio NPC: límite diario de oro',
  'settingsTransfer.liveImpact.field.attackDetectionEnabled': 'Attack Detection',
  'settingsTransfer.liveImpact.field.autoDodgeMode': 'Modo de AutoDodge',
  'settingsTransfer.liveImpact.field.telegramEnabled': 'Notificaciones de Telegram',
  'settingsTransfer.liveImpact.field.telegramChatIds': 'Destinatarios de las notificaciones de Telegram',
  'settingsTransfer.value.noLimit': 'sin límite',
  'settingsTransfer.value.gold': '{{amount}} de oro',
  'settingsTransfer.value.none': 'ninguno',
  'settingsTransfer.value.villagesOne': 'para 1 aldea',
  'settingsTransfer.value.villages': 'para {{count}} aldeas',
  'settingsTransfer.autoDodgeMode.prepareOnly': 'prepare-only (solo rellena el formulario)',
  'settingsTransfer.autoDodgeMode.confirmDryRun': 'confirm-dry-run (confirma sin enviar)',
  'settingsTransfer.autoDodgeMode.live': 'live (envía las tropas de verdad)',
};
