/*
 * Provides the Polish text for the table under review in a build plan: its columns, where each
 * step came from, cost totals, blockers, warnings and the refresh of village data. Many entries
 * are fragments that combine into a full line. A capacity message, for example, takes a separately
 * worded storage requirement as its {{requirement}}. The refresh messages separate a busy bot, a
 * failure with or without a reason, and data that was only partly read.
 */
import type { buildReview as english } from '../en/buildReview.ts';

/**
 * The capacity.requirement texts start in lower case and have no full stop because they sit inside
 * other sentences. With name X, from 5, to 10, requested 20 and a warehouse requirement of level
 * 11, required 12000 and maximum 10000, capacity.truncated reads "X 5 → 10 (żądano 20: poziom 11
 * wymaga magazynu na 12000, a mieści on najwyżej 10000)". The kind entries are lower case for the
 * same reason, as they go inside the brackets of originGenerated. snapshotPartsNotReadYet quotes
 * the text of refreshSnapshot, so change both together. Numbers after a colon, as in
 * countExceedsFields, need no Polish plural form.
 */
export const buildReview: Record<keyof typeof english, string> = {
  'buildProposal.columnOrigin': 'Pochodzenie',
  'buildProposal.columnBuilding': 'Budynek',
  'buildProposal.columnSlot': 'Pole',
  'buildProposal.columnLevel': 'Do poziomu',
  'buildProposal.columnCost': 'Koszt',
  'buildProposal.columnReason': 'Powód',
  'buildProposal.originOriginal': 'Krok szablonu',
  'buildProposal.originRequest': 'Twoje żądanie',
  'buildProposal.originGenerated': 'Dodane automatycznie ({{kind}}, dla kroku {{owner}})',
  'buildProposal.kind.prerequisite': 'wymaganie',
  'buildProposal.kind.storage': 'magazyn',
  'buildProposal.rowsEmpty': 'Nie ma jeszcze kroków — kliknij „Podgląd”.',
  'buildProposal.totalsTitle': 'Razem',
  'buildProposal.totalsOriginal': 'Tylko własne kroki',
  'buildProposal.totalsGenerated': 'Tylko dodane automatycznie',
  'buildProposal.totalsCombined': 'Razem (to trafi do kolejki)',
  'buildProposal.blockersTitle': 'Przeszkody',
  'buildProposal.warningsHeading': 'Ostrzeżenia',
  'buildProposal.unknownCode': 'nieznany kod',
  'buildProposal.blocker.nothingReachable':
    'Żaden poziom tego planu nie mieści się w największym magazynie lub spichlerzu, więc nie ma czego dodać. Szczegóły w ostrzeżeniach.',
  'buildProposal.blocker.countExceedsFields':
    'Krok „Najwyższe: {{count}}” wymaga pól swojej grupy: {{count}}, a ta osada ma ich tylko {{fieldCount}}.',
  'buildProposal.capacity.requirementWarehouse':
    'poziom {{level}} wymaga magazynu na {{required}}, a mieści on najwyżej {{maximum}}',
  'buildProposal.capacity.requirementGranary':
    'poziom {{level}} wymaga spichlerza na {{required}}, a mieści on najwyżej {{maximum}}',
  'buildProposal.capacity.requirementStorage':
    'poziom {{level}} wymaga pojemności {{required}}, a maksimum to {{maximum}}',
  'buildProposal.capacity.groupNothingReachable':
    '{{group}} do {{requested}}: żaden poziom nie jest osiągalny — {{requirement}}',
  'buildProposal.capacity.groupTruncated': '{{group}} do {{requested}} → skrócono do {{to}} ({{requirement}})',
  'buildProposal.capacity.nothingReachable':
    '{{name}}: żaden poziom nie jest osiągalny (żądano {{requested}}) — {{requirement}}',
  'buildProposal.capacity.truncated': '{{name}} {{from}} → {{to}} (żądano {{requested}}: {{requirement}})',
  'buildProposal.capacity.truncatedTarget': '{{name}} do {{requested}} → skrócono do {{to}} ({{requirement}})',
  'buildProposal.refreshSnapshot': 'Odśwież dane osady',
  'buildProposal.refreshSnapshotInProgress': 'Odświeżanie…',
  'buildProposal.refreshSnapshotFailedNoReason': 'Odświeżenie nie powiodło się bez podania powodu. Spróbuj ponownie.',
  'buildProposal.refreshSnapshotBusy': 'Poczekaj: trwa inna akcja. Spróbuj, gdy się zakończy.',
  'buildProposal.refreshSnapshotFailed': 'Odświeżenie nie powiodło się: {{reason}}',
  'buildProposal.refreshSnapshotIncompleteNavigation':
    'Dane niepełne: nie udało się otworzyć {{pages}}. Spróbuj ponownie.',
  'buildProposal.refreshSnapshotIncomplete': 'Dane niepełne ({{codes}}). Spróbuj ponownie.',
  'buildProposal.snapshotPartsNotReadYet':
    'Jeszcze nie odczytano: {{parts}}. Kliknij „Odśwież dane osady”, aby bot odczytał wszystko.',
};
