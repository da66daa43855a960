/*
 * Carries the German text for two hero forms, oasis raids and adventures, together with the
 * adventure list and its status lines. Each form has field labels, save results and validation
 * messages under an invalid prefix. The adventure part adds column names, results of the last
 * attempt and reasons for waiting. Normal adventures borrow the minimum health set for raids,
 * which sharedHealth shows through {{value}}, while hard ones have a limit of their own. Defaults
 * are partly written into the labels and partly left as placeholders, so changing a default may
 * mean editing text here.
 */
import type { heroSettings as english } from '../en/heroSettings.ts';

/**
 * In the two interval labels min and max are the default pair and low and high the allowed bounds,
 * but in the invalid messages min and max are the bounds. Zero differs by field: it turns off the
 * raid-age and reward filters, yet for raids per day it means none. Invalid keys don't always
 * mirror label keys: recentRaidHours pairs with skipRecentOwnRaidHours. Worked figures: 5 supply
 * points give 5 × 160 = 800 resources; a margin of 1.5 means attack 300 against defence 200; with
 * a shortest adventure of 60 minutes, a hard one of up to 66 goes first.
 */
export const heroSettings: Record<keyof typeof english, string> = {
  'hero.settings.title': 'Einstellungen der Oasenentscheidung',
  'hero.settings.defaults': 'Standard',
  'hero.settings.rewardNote':
    'Die Belohnung ist eine Schätzung: 40 von jedem Rohstoff je Versorgungspunkt der Tiere, die laut Kampfmodell sterben (160 insgesamt je Punkt); Kampfberichte kalibrieren sie später.',
  'hero.settings.safetyTitle': 'Sicherheitsgrenzen des Helden',
  'hero.settings.safetyNote':
    'Die Standardwerte sind für einen vorsichtigen Probelauf gewählt; du kannst sie ändern. Änderungen gelten ab der nächsten Entscheidung. Ein Raubzug, den der Held nicht überleben würde, wird immer abgelehnt.',
  'hero.settings.pacingTitle': 'Takt des Helden',
  'hero.settings.pacingNote':
    'Pausen in Minuten, von–bis; jede Wartezeit wird zufällig in diesem Bereich gezogen. Änderungen gelten ab der nächsten Wartezeit.',
  'hero.settings.recentRaidHours': 'Überspringen, wenn unser letzter Raubzug jünger ist als (Stunden, 0 = aus)',
  'hero.settings.minReward': 'Überspringen, wenn die geschätzte Belohnung darunter liegt (Rohstoffe, 0 = aus)',
  'hero.settings.minHealthPercent':
    'Mindestgesundheit des Helden zum Senden (%, Standard 60; Oasen und normale Abenteuer)',
  'hero.settings.maxPredictedLossPoints': 'Höchster geschätzter Gesundheitsverlust (Punkte, Standard 20)',
  'hero.settings.minHealthAfterPercent': 'Mindestgesundheit nach dem Raubzug (%, Standard 40, mindestens 1)',
  'hero.settings.minWinMargin': 'Mindestsiegreserve, Angriff ÷ Verteidigung (Standard 1.5, 0.3–5)',
  'hero.settings.maxSendsPerDay': 'Raubzüge pro Tag (Standard 6, 0 = keine)',
  'hero.settings.radiusFields': 'Suchradius, Felder (Standard 7)',
  'hero.settings.excludeFarmList': 'Oasen auf einer Farmliste überspringen',
  'hero.settings.avoidAutoDodgeWindows': 'Aussetzen, wenn AutoDodge gleich Truppen sendet (Standard: an)',
  'hero.settings.decisionIntervalMinutes':
    'Pause zwischen Heldenentscheidungen / Raubzügen, Minuten (Standard {{min}}–{{max}}, erlaubt {{low}}–{{high}})',
  'hero.settings.discoveryIntervalMinutes':
    'Pause zwischen Oasenerkundungen und Leerlaufprüfungen (Minuten, Standard {{min}}–{{max}}, erlaubt {{low}}–{{high}})',
  'hero.settings.from': 'von',
  'hero.settings.to': 'bis',
  'hero.settings.save': 'Speichern',
  'hero.settings.saved': 'Gespeichert.',
  'hero.settings.failed': 'Die Einstellungen ließen sich nicht speichern.',
  'hero.settings.invalid.skipRecentOwnRaidHours':
    'Stunden seit dem letzten Raubzug: eine ganze Zahl von {{min}} bis {{max}}.',
  'hero.settings.invalid.minExpectedRewardResources': 'Mindestbelohnung: eine ganze Zahl von {{min}} bis {{max}}.',
  'hero.settings.invalid.minHealthPercent': 'Mindestgesundheit: eine ganze Zahl von {{min}} bis {{max}}.',
  'hero.settings.invalid.maxPredictedLossPoints': 'Höchstverlust: eine ganze Zahl von {{min}} bis {{max}}.',
  'hero.settings.invalid.minHealthAfterPercent':
    'Gesundheit nach dem Raubzug: eine ganze Zahl von {{min}} bis {{max}}.',
  'hero.settings.invalid.minWinMargin': 'Siegreserve: von {{min}} bis {{max}} in Schritten von {{step}}.',
  'hero.settings.invalid.maxSendsPerDay': 'Raubzüge pro Tag: eine ganze Zahl von {{min}} bis {{max}}.',
  'hero.settings.invalid.radiusFields': 'Suchradius: eine ganze Zahl von {{min}} bis {{max}}.',
  'hero.settings.invalid.decisionIntervalMinutes':
    'Entscheidungspause: ganze Minuten von {{min}} bis {{max}}, und „von“ darf „bis“ nicht übersteigen.',
  'hero.settings.invalid.discoveryIntervalMinutes':
    'Erkundungspause: ganze Minuten von {{min}} bis {{max}}, und „von“ darf „bis“ nicht übersteigen.',
  'hero.adventures.title': 'Abenteuer',
  'hero.adventures.note':
    'Ist der Schalter an, geht der Held in der gewählten Reihenfolge auf passende Abenteuer: oben in der Liste zuerst (Standard) oder das kürzeste (ein schweres, das höchstens 10 % länger dauert, geht vor). Im Probelauf notiert der Bot nur, was er erkunden würde; „Erkunden“ wird nur im Live-Modus gedrückt. Sonst wird die Liste höchstens alle 3 Stunden gelesen.',
  'hero.adventures.settings.enabled': 'Den Helden auf Abenteuer schicken (Standard: aus)',
  'hero.adventures.settings.minHealthHardPercent':
    'Mindestgesundheit für schwere Abenteuer (%, Standard 80; 100 = nur bei voller Gesundheit)',
  'hero.adventures.settings.maxDurationMinutes': 'Längstes Abenteuer, nur Hinweg (Minuten, Standard 60)',
  'hero.adventures.settings.order': 'Reihenfolge der Abenteuer',
  'hero.adventures.settings.order.list': 'Oben in der Liste zuerst (Standard)',
  'hero.adventures.settings.order.shortest': 'Kürzestes zuerst (schwere bis 10 % länger gehen vor)',
  'hero.adventures.settings.sharedHealth':
    'Normale Abenteuer nutzen die gemeinsame „Mindestgesundheit des Helden zum Senden“ aus den Sicherheitsgrenzen: {{value}} %.',
  'hero.adventures.settings.save': 'Speichern',
  'hero.adventures.settings.saved': 'Abenteuereinstellungen gespeichert.',
  'hero.adventures.settings.failed': 'Die Abenteuereinstellungen ließen sich nicht speichern.',
  'hero.adventures.settings.invalid.minHealthHardPercent':
    'Gesundheit für schwere Abenteuer: eine ganze Zahl von {{min}} bis {{max}}.',
  'hero.adventures.settings.invalid.maxDurationMinutes': 'Längstes Abenteuer: ganze Minuten von {{min}} bis {{max}}.',
  'hero.adventures.settings.invalid.order': 'Reihenfolge der Abenteuer: wähle oben in der Liste oder kürzestes zuerst.',
  'hero.adventures.lastOutcome': 'Letztes Abenteuer',
  'hero.adventures.next': 'Nächste Abenteuerprüfung',
  'hero.adventures.updated': 'Liste gelesen',
  'hero.adventures.failure':
    'Das letzte Lesen schlug fehl ({{age}}): Die Abenteuerliste ließ sich nicht belegen ({{detail}}). Gezeigt wird die letzte gute Liste.',
  'hero.adventures.none': 'Zurzeit gibt es keine Abenteuer.',
  'hero.adventures.empty': 'Die Abenteuerliste wurde noch nicht gelesen.',
  'hero.adventures.column.place': 'Ort',
  'hero.adventures.column.distance': 'Entfernung',
  'hero.adventures.column.duration': 'Dauer',
  'hero.adventures.column.danger': 'Gefahr',
  'hero.adventures.column.explore': 'Erkunden im Spiel',
  'hero.adventures.danger.hard': 'Schwer',
  'hero.adventures.danger.normal': 'Normal',
  'hero.adventures.explore.enabled': 'Verfügbar',
  'hero.adventures.explore.disabled': 'Nicht verfügbar',
  'hero.adventures.outcome.none': 'Noch keins',
  'hero.adventures.outcome.dryRun': 'Probelauf: würde Nr. {{number}} {{place}} erkunden ({{age}})',
  'hero.adventures.outcome.started': 'Nr. {{number}} {{place}} begonnen, Ankunft {{arrival}} ({{age}})',
  'hero.adventures.outcome.notStarted': '„Erkunden“ hat Nr. {{number}} {{place}} nicht begonnen ({{age}})',
  'hero.adventures.outcome.unknown': 'Ergebnis unbekannt Nr. {{number}} {{place}} ({{age}})',
  'hero.adventures.outcome.notPressed': 'Nicht gedrückt: {{reason}} ({{age}})',
  'hero.adventures.outcome.skipped': 'Übersprungen: {{reason}} ({{age}})',
  'hero.adventures.wait.off': 'Abenteuer sind aus',
  'hero.adventures.wait.due': 'Im nächsten Heldenzyklus',
  'hero.adventures.wait.in': 'In {{time}}',
  'hero.adventures.wait.onAdventure': 'Der Held ist auf einem Abenteuer; wartet, bis er im Spiel wieder zu Hause ist',
  'hero.adventures.wait.unknownWaitHome': 'Wartet, bis der Held im Spiel zu Hause ist',
  'hero.adventures.wait.heroAway': 'Der Held ist unterwegs',
  'hero.adventures.wait.noCandidate': 'Kein Abenteuer der Liste hält die Grenzen ein',
  'hero.adventures.wait.stateUnreadable': 'Der Abenteuerzustand ist nicht lesbar',
};
