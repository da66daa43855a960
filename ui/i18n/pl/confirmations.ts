/*
 * Holds the Polish text for dialogs that ask before a step with lasting effect: handing over or
 * forcing release of control, removing a participant, leaving or closing shared access, ending web
 * sign-in, and closing the window while the bot plays. Most dialogs form a group under one id
 * prefix, with a title as the question, a body with the consequences and a confirm label for the
 * button. The web.review group differs, since it asks the user to approve or deny a browser that
 * is waiting to sign in. Ids begin with dual, web or window rather than the table name.
 */
import type { confirmations as english } from '../en/confirmations.ts';

/**
 * The bodies are what the user agrees to, so they must change whenever the action does. Resetting
 * a participant's two-step verification leaves signed-in browsers signed in, whereas turning web
 * view off signs them all out. With active 2 and pending 1, viewOff.body shows "zalogowane: 2,
 * czekające na zgodę: 1". The "około 2 minut" of a transfer and the 10 recovery codes are written
 * into the text, so changing those amounts elsewhere will not update them. memberOnDevice and
 * nobody are fragments shaped to follow "Teraz gra: ", hence the lower-case "nikt" when no device
 * is playing.
 */
export const confirmations: Record<keyof typeof english, string> = {
  'dual.common.unknown': 'nieznane',
  'dual.confirm.cancel': 'Anuluj',
  'dual.confirm.memberOnDevice': '{{member}} na {{device}}',
  'dual.confirm.nobody': 'nikt',
  'dual.confirm.transfer.title': 'Przekazać kontrolę?',
  'dual.confirm.transfer.current': 'Teraz gra: {{current}}',
  'dual.confirm.transfer.target': 'Potem gra: {{target}}',
  'dual.confirm.transfer.prepareShared':
    'Przed przekazaniem konto przechodzi na wspólną kontrolę, aby właściciel i wybrane urządzenia DUAL mogli się zmieniać.',
  'dual.confirm.transfer.prepareEligible': '{{member}} będzie mieć prawo przejmować kontrolę.',
  'dual.confirm.transfer.consequence':
    'Urządzenie, które teraz gra, straci kontrolę. Przestanie grać przy następnym sprawdzeniu, najpóźniej gdy minie jego czas. Nowe urządzenie poczeka do tej chwili (najwyżej około 2 minut) i dopiero wtedy zacznie. Zgoda obecnego urządzenia nie jest potrzebna.',
  'dual.confirm.transfer.confirm': 'Przekaż kontrolę',
  'dual.confirm.release.title': 'Wymusić oddanie kontroli?',
  'dual.confirm.release.consequence':
    'Urządzenie, które teraz gra, od razu traci kontrolę i przestaje grać przy następnym sprawdzeniu. Nikt nie gra, dopóki ktoś nie przejmie kontroli.',
  'dual.confirm.release.confirm': 'Wymuś oddanie',
  'dual.confirm.revoke.title': 'Usunąć tego uczestnika?',
  'dual.confirm.revoke.body':
    '{{member}} traci dostęp do tego wspólnego konta na każdym urządzeniu. Jeśli właśnie gra, przestanie.',
  'dual.confirm.revoke.confirm': 'Usuń uczestnika',
  'dual.confirm.leave.title': 'Opuścić wspólne konto?',
  'dual.confirm.leave.current': 'Wspólne konto: {{workspace}}',
  'dual.confirm.leave.body':
    'Stracisz dostęp do: wspólnych ustawień, tej przestrzeni roboczej, kontroli nad grą. Jeśli właśnie grasz, TALOVEN najpierw przestanie.',
  'dual.confirm.leave.noPrevious': 'Potem ta instalacja nie będzie już połączona z żadnym wspólnym kontem.',
  'dual.confirm.leave.confirm': 'Opuść wspólne konto',
  'dual.confirm.disable.title': 'Wyłączyć wspólny dostęp?',
  'dual.confirm.disable.body':
    'Wszyscy uczestnicy DUAL stracą dostęp, każde grające urządzenie DUAL się zatrzyma, a tą przestrzenią roboczą będzie sterować tylko właściciel.',
  'dual.confirm.disable.switchesOff':
    'Na tym urządzeniu wyłączą się też wszystkie moduły, w tym Attack Detection i AutoDodge. Potrzebne włącz potem ponownie.',
  'dual.confirm.disable.keeps': 'Wspólne ustawienia i dane twojego konta pozostaną.',
  'dual.confirm.disable.confirm': 'Wyłącz wspólny dostęp',
  'web.confirm.disable.title': 'Wyłączyć logowanie z sieci?',
  'web.confirm.disable.body':
    'Nazwa użytkownika i hasło do logowania z sieci przestaną działać, a każda zalogowana przeglądarka zostanie od razu wylogowana. Nowe hasło możesz ustawić później.',
  'web.confirm.disable.confirm': 'Wyłącz logowanie z sieci',
  'web.confirm.viewOff.title': 'Wyłączyć podgląd z sieci?',
  'web.confirm.viewOff.body':
    'Każda przeglądarka zostanie teraz wylogowana (zalogowane: {{active}}, czekające na zgodę: {{pending}}). Po ponownym włączeniu podglądu trzeba będzie zalogować się od nowa.',
  'web.confirm.viewOff.confirm': 'Wyłącz i wyloguj',
  'web.confirm.signOutAll.title': 'Wylogować wszystkie przeglądarki?',
  'web.confirm.signOutAll.body':
    'Każda zalogowana przeglądarka i każde logowanie czekające na zgodę kończy się teraz. Potem przeglądarka potrzebuje hasła i nowej zgody na tym komputerze.',
  'web.confirm.signOutAll.confirm': 'Wyloguj wszystkie przeglądarki',
  'web.confirm.totpOff.title': 'Wyłączyć weryfikację dwuetapową?',
  'web.confirm.totpOff.body':
    'Logowanie z sieci będzie wtedy wymagać tylko hasła i zgody na nową przeglądarkę na tym komputerze. Twoje kody odzyskiwania przestaną działać.',
  'web.confirm.totpOff.confirm': 'Wyłącz',
  'web.confirm.recoveryCodes.title': 'Utworzyć nowe kody odzyskiwania?',
  'web.confirm.recoveryCodes.body':
    'Wszystkie wcześniejsze kody odzyskiwania od razu przestaną działać. 10 nowych kodów zobaczysz tylko raz.',
  'web.confirm.recoveryCodes.confirm': 'Utwórz nowe kody',
  'web.confirm.memberTotp.title': 'Zresetować weryfikację dwuetapową uczestnika?',
  'web.confirm.memberTotp.body':
    'Dopóki uczestnik nie ustawi jej ponownie, logowanie z sieci wymaga od niego tylko hasła i zgody na jego własnym komputerze. Zalogowane przeglądarki pozostają zalogowane: aby to zmienić, wyloguj przeglądarki uczestnika.',
  'web.confirm.memberTotp.confirm': 'Zresetuj 2FA',
  'web.review.title': 'Przeglądarka prosi o zalogowanie do TALOVEN',
  'web.review.browser': 'Przeglądarka: {{browser}}',
  'web.review.requested': 'Prośbę wysłano o {{time}}',
  'web.review.expires': 'Prośba wygaśnie za około {{minutes}} min (o {{time}}).',
  'web.review.warning':
    'Zatwierdź tylko wtedy, gdy to ty właśnie się logujesz. Jeśli nie rozpoznajesz tej prośby, odrzuć ją.',
  'web.review.later': 'Zdecyduj później',
  'web.review.deny': 'Odrzuć',
  'web.review.approve': 'Zatwierdź',
  'web.review.undecided': 'Nie udało się rozstrzygnąć logowania',
  'web.review.ok': 'OK',
  'window.closing.title': 'Zamknąć okno i zatrzymać bota?',
  'window.closing.body':
    'Bot gra tylko wtedy, gdy to okno jest otwarte. Bez niego nikt nie farmi, nie buduje ani nie wyprowadza wojsk przed atakiem.',
  'window.closing.stay': 'Graj dalej',
  'window.closing.confirm': 'Zatrzymaj i zamknij',
};
