/*
 * Gives the German texts for planning building work by hand, from the choice of a slot or a group
 * of fields to the building queue. The state texts follow a plan on its way: calculated, ready,
 * approved, and only then queued as a step of its own. Beside this way stand the texts for a draft
 * of several actions, for upgrading a whole village, and for entries of the game's queue that
 * can't be matched to a slot. Refusals name the slot, the row or the reason, so that the owner can
 * tell what to change.
 */
import type { buildDirect as english } from '../en/buildDirect.ts';

/**
 * Names in double braces must stay as they are: 'Stufe {{level}} im Spiel' with 7 reads "Stufe 7
 * im Spiel". Texts on unclear entries come in pairs for one and for many, and their "er" or "sie"
 * refers back to "Eintrag" or "Einträge" in the lead sentence, so another noun there would need
 * other pronouns here. Some texts quote a button: 'buildDirect.draft.nothingToAdd' names „Alles
 * freigeben“, the label in 'buildDirect.draft.approveAll', and the two have to change together.
 * Counts mostly follow a colon, as in "Schritte im Plan: 1", which spares a singular form.
 */
export const buildDirect: Record<keyof typeof english, string> = {
  'buildDirect.reason': 'Grund: {{code}}',
  'buildDirect.reasonText.observationIncomplete':
    'Das Dorf wurde zuletzt nicht ganz gelesen, daher ist keine Aktion möglich.',
  'buildDirect.unclearQueue.buildingOne': 'Bis er fertig ist, sind keine Aktionen an diesem Gebäude möglich.',
  'buildDirect.unclearQueue.buildingMany': 'Bis sie fertig sind, sind keine Aktionen an diesem Gebäude möglich.',
  'buildDirect.unclearQueue.groupOne': 'Bis er fertig ist, sind keine Aktionen an diesen Feldern möglich.',
  'buildDirect.unclearQueue.groupMany': 'Bis sie fertig sind, sind keine Aktionen an diesen Feldern möglich.',
  'buildDirect.unclearQueue.emptySlotOne': 'Bis er fertig ist, kann auf diesem Bauplatz nichts gebaut werden.',
  'buildDirect.unclearQueue.emptySlotMany': 'Bis sie fertig sind, kann auf diesem Bauplatz nichts gebaut werden.',
  'buildDirect.unclearQueue.villageOne':
    'Bis er fertig ist, lassen sich in diesem Dorf keine neuen BUILD-Aufgaben planen.',
  'buildDirect.unclearQueue.villageMany':
    'Bis sie fertig sind, lassen sich in diesem Dorf keine neuen BUILD-Aufgaben planen.',
  'buildDirect.unclearQueue.planOne':
    'Bis er fertig ist, lässt sich der Plan nicht freigeben: Er kann den Schritt {{step}} betreffen.',
  'buildDirect.unclearQueue.planMany':
    'Bis sie fertig sind, lässt sich der Plan nicht freigeben: Sie können den Schritt {{step}} betreffen.',
  'buildDirect.unclearQueue.planUnknownStepOne':
    'Bis er fertig ist, lässt sich der Plan nicht freigeben: Er kann einen der Schritte betreffen.',
  'buildDirect.unclearQueue.planUnknownStepMany':
    'Bis sie fertig sind, lässt sich der Plan nicht freigeben: Sie können einen der Schritte betreffen.',
  'buildDirect.unclearQueue.leadOne':
    'Die Travian-Bauschleife hat einen Eintrag, den der Bot keinem Bauplatz zuordnen kann: {{entries}}.',
  'buildDirect.unclearQueue.leadMany':
    'Die Travian-Bauschleife hat Einträge, die der Bot keinem Bauplatz zuordnen kann: {{entries}}.',
  'buildDirect.unclearQueue.leadUnnamed':
    'Die Travian-Bauschleife hat einen Eintrag, den der Bot keinem Bauplatz zuordnen kann.',
  'buildDirect.unclearQueue.mayBeConstructionOne': 'Es kann ein Neubau auf einem leeren Bauplatz sein.',
  'buildDirect.unclearQueue.mayBeConstructionMany': 'Es können Neubauten auf leeren Bauplätzen sein.',
  'buildDirect.unclearQueue.planStep': '{{building}} → Stufe {{level}}, Bauplatz {{slot}}',
  'buildDirect.unclearQueue.planStepNoSlot': '{{building}} → Stufe {{level}}',
  'buildDirect.unclearQueue.proposalChanged':
    'Der Plan wurde nicht freigegeben: Er hat sich seit deiner Prüfung geändert und berührt nun einen unklaren Eintrag der Travian-Bauschleife.',
  'buildDirect.error.worldNotSelected': 'Keine Spielwelt gewählt. Wähle eine Welt, bevor du BUILD-Aufgaben planst.',
  'buildDirect.error.buildQueueUnreadable':
    'Die BUILD-Warteschlange ließ sich nicht lesen, daher kann der Plan nicht an sie anschließen. Versuche es erneut.',
  'buildDirect.error.draftItemsInvalid': 'Der Entwurf ließ sich nicht lesen.',
  'buildDirect.error.draftEmpty': 'Der Entwurf ist leer.',
  'buildDirect.error.draftTooManyItems': 'Ein Entwurf fasst höchstens {{max}} Zeilen.',
  'buildDirect.error.draftItemNestedDraft': 'Zeile {{row}}: Ein Entwurf kann keinen anderen enthalten.',
  'buildDirect.error.draftItemUpgradeAll': 'Zeile {{row}}: „Alles voll ausbauen“ kann nicht Teil eines Entwurfs sein.',
  'buildDirect.error.slotNotOccupied':
    'Bauplatz {{slot}} ist im Spiel leer; ein dort nur eingereihtes Gebäude lässt sich nicht im selben Entwurf ausbauen.',
  'buildDirect.error.draftItemInvalid': 'Zeile {{row}}: {{reason}}',
  'buildDirect.queueFailed': 'Nicht in die BUILD-Warteschlange aufgenommen: {{reason}}',
  'buildDirect.queueFailed.slotAlreadyReserved':
    'Nicht in die BUILD-Warteschlange aufgenommen: Bauplatz {{slot}} ist schon für eine andere Aufgabe reserviert ({{code}}).',
  'buildDirect.queueFailed.conflictConstruct':
    'Nicht in die BUILD-Warteschlange aufgenommen: Für Bauplatz {{slot}} steht dort schon {{building}} bis Stufe {{level}}, ein Neubau geht also nicht.',
  'buildDirect.queueFailed.conflictDifferentBuilding':
    'Nicht in die BUILD-Warteschlange aufgenommen: Für Bauplatz {{slot}} steht dort schon ein anderes Gebäude: {{building}} bis Stufe {{level}}.',
  'buildDirect.queueFailed.conflictTargetNotHigher':
    'Nicht in die BUILD-Warteschlange aufgenommen: Für Bauplatz {{slot}} steht dort schon {{building}} bis Stufe {{level}}; das neue Ziel muss höher sein.',
  'buildDirect.queueResult': 'Neue Aufgaben in der BUILD-Warteschlange: {{added}}',
  'buildDirect.fieldsTitle': 'Rohstofffelder',
  'buildDirect.exactFieldNote':
    'Klicke auf ein Feld, um genau dieses auszubauen, oder nimm eine Gruppenaktion für die ganze Art.',
  'buildDirect.groupsTitle': 'Aktionen für Feldgruppen',
  'buildDirect.groupSummary': 'Felder: {{count}}, niedrigste Stufe {{lowest}}',
  'buildDirect.targetLevelLabel': 'Zielstufe',
  'buildDirect.group.all': 'Alle Felder',
  'buildDirect.group.wood': 'Holzfelder',
  'buildDirect.group.clay': 'Lehmfelder',
  'buildDirect.group.iron': 'Eisenfelder',
  'buildDirect.group.crop': 'Getreidefelder',
  'buildDirect.group.finishWithGold': 'Mit Gold fertigstellen',
  'buildDirect.group.finishWithGoldHint':
    'Nur für alle Felder gleichmäßig; der Bot stellt die Bauschleife nach den BUILD-Goldregeln fertig.',
  'buildDirect.action.upgradeOne': 'Um eine Stufe ausbauen',
  'buildDirect.action.upgradeTo': 'Bis zur Zielstufe ausbauen',
  'buildDirect.action.upgradeMax': 'Voll ausbauen',
  'buildDirect.action.build': 'Bauen',
  'buildDirect.action.buildMax': 'Bis Höchststufe bauen',
  'buildDirect.panelInGameLevel': 'Stufe {{level}} im Spiel',
  'buildDirect.panelReservedSubtitle': 'Für eingereihte Arbeit reserviert',
  'buildDirect.panelNoActions': 'Für diesen Bauplatz gibt es keine Aktion.',
  'buildDirect.panelContinueHint': 'Eingereiht ist bis Stufe {{level}}; neue Stufen schließen daran an.',
  'buildDirect.panelQueuedToMax': 'Eingereiht ist schon bis zur Höchststufe.',
  'buildDirect.panelBlocked.constructReserved':
    'Dieser Bauplatz ist für {{building}} reserviert (bis Stufe {{level}}). Ein Neubau geht hier erst, wenn diese BUILD-Aufgabe erledigt oder entfernt ist.',
  'buildDirect.panelBlocked.differentBuilding':
    'Die BUILD-Warteschlange hat für diesen Bauplatz schon ein anderes Gebäude: {{building}} → Stufe {{level}}. Hier lässt sich nur dasselbe Gebäude fortsetzen.',
  'buildDirect.panelBlocked.unverifiable':
    'Die eingereihte Arbeit auf diesem Bauplatz lässt sich nicht prüfen (BUILD-Warteschlange unvollständig), daher gibt es keine neuen Stufen.',
  'buildDirect.chooser.groupInfrastructure': 'Infrastruktur',
  'buildDirect.chooser.groupArmy': 'Militär',
  'buildDirect.chooser.groupResources': 'Rohstoffe',
  'buildDirect.chooser.available': 'Verfügbar',
  'buildDirect.chooser.locked': 'Voraussetzungen fehlen',
  'buildDirect.chooser.alreadyBuilt': 'Schon gebaut',
  'buildDirect.chooser.notPossible': 'Hier nicht möglich',
  'buildDirect.chooser.selectPrompt': 'Wähle ein Gebäude.',
  'buildDirect.chooser.selected': '{{name}} auf Bauplatz {{slot}} (max. {{max}})',
  'buildDirect.chooser.villageChanged': 'Das Dorf hat gewechselt, seit die Liste offen ist. Öffne den Bauplatz erneut.',
  'buildDirect.state.idle': 'Nichts zu prüfen',
  'buildDirect.state.previewing': 'Der Plan wird berechnet…',
  'buildDirect.state.ready': 'Bereit zur Freigabe',
  'buildDirect.state.blocked': 'Blockiert: siehe Hindernisse',
  'buildDirect.state.changed': 'Der Plan hat sich seit deiner Prüfung geändert. Sieh ihn dir neu an.',
  'buildDirect.state.approving': 'Freigabe wird vermerkt…',
  'buildDirect.state.approved': 'Freigegeben: noch in die BUILD-Warteschlange stellen',
  'buildDirect.state.queuing': 'Wird in die BUILD-Warteschlange gestellt…',
  'buildDirect.state.queued': 'In der BUILD-Warteschlange',
  'buildDirect.state.nothingToAdd': 'Nichts Neues: schon in der BUILD-Warteschlange',
  'buildDirect.state.error': 'Fehler: {{code}}',
  'buildDirect.pendingDraft': 'In Prüfung: Entwurf, Aktionen: {{count}}',
  'buildDirect.pendingRequest': 'In Prüfung: {{kind}}',
  'buildDirect.repreview': 'Neue Vorschau',
  'buildDirect.approve': 'Freigeben',
  'buildDirect.addToQueue': 'In die BUILD-Warteschlange',
  'buildDirect.summary.village': 'Dorf: {{id}}',
  'buildDirect.summary.source': 'Quelle: direkte Aktion',
  'buildDirect.summary.upgradeAll': 'Jeder Bauplatz bis zur Höchststufe',
  'buildDirect.summary.fieldsIncluded': 'Mit Rohstofffeldern',
  'buildDirect.summary.fieldsExcluded': 'Ohne Rohstofffelder',
  'buildDirect.summary.includedBuildings': 'Bauplätze dabei: {{count}}',
  'buildDirect.summary.excludedBuildings': 'Bauplätze ausgelassen: {{count}}',
  'buildDirect.summary.upgrades': 'Zu bauende Stufen: {{count}}',
  'buildDirect.summary.draftItems': 'Aktionen im Entwurf: {{count}}',
  'buildDirect.summary.planEntries': 'Schritte im Plan: {{count}}',
  'buildDirect.summary.totals': 'Gesamtkosten: {{wood}} / {{clay}} / {{iron}} / {{crop}}',
  'buildDirect.summary.afterQueue':
    'Die Stufen im Entwurf zählen ab der Stufe im Spiel; der Plan beginnt nach dem, was schon in der BUILD-Warteschlange steht.',
  'buildDirect.draft.add': 'Zum Entwurf',
  'buildDirect.draft.title': 'Entwurf ({{count}})',
  'buildDirect.draft.note':
    'Nur für diese Sitzung: Der Entwurf wird nicht gespeichert, und vor deiner Freigabe wird nichts eingereiht.',
  'buildDirect.draft.remove': 'Zeile {{number}} entfernen',
  'buildDirect.draft.review': 'Entwurf prüfen',
  'buildDirect.draft.clear': 'Leeren',
  'buildDirect.draft.approveAll': 'Alles freigeben',
  'buildDirect.draft.busy': 'Warte mit Änderungen, bis der Entwurf freigegeben und eingereiht ist.',
  'buildDirect.draft.itemRefused': 'Nicht in den Entwurf aufgenommen: {{reason}}',
  'buildDirect.draft.row': '{{number}}. {{building}} (Bauplatz {{slot}}): {{from}} → {{to}}',
  'buildDirect.draft.rowGroup': '{{number}}. {{building}}: {{from}} → {{to}}',
  'buildDirect.draft.levelMax': 'max.',
  'buildDirect.draft.rowAlreadyReached': 'Bringt nichts: Jedes Feld hat im Spiel schon diese Stufe.',
  'buildDirect.draft.rowNothingToAdd':
    'Bringt nichts: Diese Stufe steht schon in der BUILD-Warteschlange oder weiter oben im Entwurf.',
  'buildDirect.draft.nothingToAdd':
    'Nichts Neues: Alles aus diesem Entwurf steht schon in der BUILD-Warteschlange, daher bleibt „Alles freigeben“ aus.',
  'buildDirect.upgradeAllHint':
    'Jedes Gebäude dieses Dorfs geht auf seine Höchststufe. Du siehst den ganzen Plan, bevor etwas eingereiht wird.',
  'buildDirect.upgradeAllFields': 'Auch die Rohstofffelder',
  'buildDirect.upgradeAllStart': 'Vorschau',
  'buildDirect.upgradeAllIncluded': 'Wird ausgebaut',
  'buildDirect.upgradeAllRow': 'Bauplatz {{slot}}: {{name}} {{current}} → {{target}} (+{{count}})',
  'buildDirect.upgradeAllExcluded': 'Ausgelassen',
  'buildDirect.upgradeAllExcludedRow': 'Bauplatz {{slot}}: {{name}} – {{reason}}',
  'buildDirect.upgradeAllSkip.resourceFieldsNotIncluded': 'Rohstofffelder, nicht gewählt: {{count}}',
  'buildDirect.upgradeAllSkip.slotEmpty': 'Leere Bauplätze: {{count}}',
  'buildDirect.upgradeAllSkip.alreadyAtMax': 'Schon auf der Höchststufe: {{count}}',
  'buildDirect.upgradeAllDiagnosticsShow': 'Alle ausgelassenen Bauplätze zeigen ({{count}})',
  'buildDirect.upgradeAllDiagnosticsHide': 'Ausgelassene Bauplätze verbergen ({{count}})',
};
