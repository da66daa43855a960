/*
 * Holds the Spanish wording that tells the player why the bot did not start, could not enter a
 * world or turned a command down, plus a few labels for practice and real play. The table is plain
 * data: code elsewhere picks a message id and this object supplies the sentence for it. The
 * English table is imported for its type alone, so the import disappears on compilation and no
 * English text is loaded through it. None of these strings has a {{...}} marker, so each one is
 * complete as it stands and needs no values filled in.
 */
import type { reasons as english } from '../en/reasons.ts';

/**
 * Record<keyof typeof english, string> ties the table to the English ids: leaving one out, or
 * adding one English lacks, fails to compile. The wording itself is unchecked. Names the user must
 * type or find exactly, such as TRAVIAN_USERNAME, .env, TALOVEN_BROWSER and
 * profiles/travian_session/SingletonLock, have to stay untranslated. Keep the condition in
 * reason.browserProfileLocked that no browser on any computer uses the profile, because Chromium
 * uses that lock to keep two processes out of one profile. The quoted «Iniciar bot» refers to a
 * label outside this table, so renaming that button means editing the steps here too.
 */
export const reasons: Record<keyof typeof english, string> = {
  'game.practice': 'Mundo de práctica',
  'game.real': 'Juego real',
  'game.wayToRealAccount': '¿Cómo juego con mi cuenta?',
  'game.wayToRealAccountSteps':
    'Escribe TRAVIAN_USERNAME y TRAVIAN_PASSWORD en un archivo .env en la carpeta del programa y vuelve a abrirlo. Pulsa «Iniciar bot», entra a mano en la ventana del juego, pulsa otra vez «Iniciar bot» y elige tu mundo.',
  'reason.farmWorkerInFlight': 'Ya se están enviando atracos.',
  'reason.worldSelected': 'Aún no se ha leído nada de este mundo.',
  'reason.botNotReady': 'Inicia primero el bot en este dispositivo.',
  'reason.botNotRunning': 'El bot no está en marcha.',
  'reason.commandInProgress': 'Todavía se ejecuta otro comando.',
  'reason.lobbyUnreachable': 'No se pudo conectar con el juego. Revisa la red y el proxy y vuelve a iniciar.',
  'reason.lobbyLoginRequired': 'Entra a mano en la ventana del juego y vuelve a iniciar el bot.',
  'reason.pageNotRecognised': 'La ventana del juego no muestra ni el Lobby ni tu mundo. Mírala y vuelve a iniciar.',
  'reason.worldSelectionRequired': 'Elige el mundo de juego.',
  'reason.selectedWorldNotSaved': 'No se pudo guardar el mundo elegido. Revisa la carpeta de datos.',
  'reason.selectedWorldNotListed': 'El Lobby no ofrece el mundo elegido.',
  'reason.worldEntryFailed': 'El Lobby no llevó al mundo de juego.',
  'reason.enteredWorldHostMismatch': 'Se abrió otro mundo distinto del elegido; se salió enseguida.',
  'reason.loginCredentialsMissing': 'El mundo pide iniciar sesión, pero faltan el usuario y la contraseña.',
  'reason.loginFormNotFound': 'El formulario de acceso del mundo está incompleto.',
  'reason.loginInputFailed': 'No se pudo rellenar el formulario de acceso.',
  'reason.loginNotAnswered': 'El mundo no respondió a tiempo al inicio de sesión.',
  'reason.loginRefused':
    'El juego rechazó el usuario o la contraseña. Corrígelos en .env y vuelve a abrir el programa.',
  'reason.loginFailed': 'El inicio de sesión no llevó al mundo de juego.',
  'reason.browserGone': 'La ventana del juego se cerró o falló. Vuelve a iniciar el bot y déjala abierta.',
  'game.statsLabel': 'Sesión y recursos',
  'reason.noActivePage': 'La página del juego no está abierta.',
  'reason.villagesNotReady': 'La lista de aldeas aún se está cargando. Inténtalo en un momento.',
  'reason.commandFailed': 'El comando ha fallado. Los detalles están en el registro técnico.',
  'reason.gameplayGateUnavailable': 'No se pudo comprobar si este dispositivo puede jugar, así que no se hizo nada.',
  'reason.alreadyRunning': 'Esto ya está en marcha.',
  'reason.cancelled': 'No le llegó el turno en la página del juego; no se hizo nada.',
  'reason.farmSentRecently': 'Las listas de vacas se enviaron hace menos de un minuto.',
  'reason.observerMode': 'El bot está configurado solo para observar y no envía listas de vacas.',
  'reason.noEnabledVillage': 'No hay ninguna aldea activada.',
  'reason.farmNotAllowed': 'No se envió nada: el bot se ha detenido o este dispositivo ya no puede jugar.',
  'reason.sessionInvalid': 'El bot no tiene sesión en el juego. Mira la ventana del juego.',
  'reason.confirmationRequired': 'No se intercambió nada: gastar este oro requiere tu confirmación.',
  'reason.browserMissing':
    'No se encontró un navegador para jugar. Instala Chromium, Chrome o Edge, o indica uno en TALOVEN_BROWSER.',
  'reason.browserProfileInUse':
    'Otro proceso usa el perfil del navegador. Cierra antes ese navegador o el bot al que pertenece.',
  'reason.browserProfileLocked':
    'El perfil del navegador está bloqueado. Si no lo usa ningún navegador en ningún ordenador, borra profiles/travian_session/SingletonLock en la carpeta de datos.',
  'reason.browserWithoutSandbox':
    'El navegador no tiene un entorno aislado utilizable. Instala su paquete, o Chrome o Edge para tu sistema.',
  'reason.browserWithoutDisplay': 'No hay una pantalla en la que abrir el navegador.',
  'reason.proxyUnusable': 'El navegador no se inició porque su proxy no funciona. Revísalo en la pantalla Sistema.',
  'reason.runFailed': 'Un error ha detenido el bot. Los detalles están en el registro técnico.',
};
