import type { reasons as english } from '../en/reasons.ts';

export const reasons: Record<keyof typeof english, string> = {
  'game.practice': 'Mundo de práctica',
  'game.real': 'Juego real',
  'game.wayToRealAccount': '¿Cómo juego con mi cuenta?',
  'game.wayToRealAccountSteps':
    'Escribe TRAVIAN_USERNAME y TRAVIAN_PASSWORD en un archivo .env en la carpeta del programa y vuelve a abrirlo. Inicia el bot, entra a mano en la ventana del juego, inicia el bot otra vez y elige tu mundo.',
  'reason.farmWorkerInFlight': 'Ya se están enviando atracos.',
  'reason.worldSelected': 'Se eligió otro mundo; aún no se ha leído nada de él.',
  'reason.botNotReady': 'Inicia primero el bot en este dispositivo.',
  'reason.botNotRunning': 'El bot no está en marcha.',
  'reason.commandInProgress': 'Todavía se ejecuta otra orden.',
  'reason.lobbyUnreachable': 'No se pudo conectar con el juego. Revisa la red y el proxy y vuelve a iniciar.',
  'reason.lobbyLoginRequired': 'Entra a mano en la ventana del juego y vuelve a iniciar el bot.',
  'reason.pageNotRecognised': 'La ventana del juego no muestra ni el vestíbulo ni tu mundo. Mírala y vuelve a iniciar.',
  'reason.worldSelectionRequired': 'Elige el mundo de juego.',
  'reason.selectedWorldNotSaved': 'No se pudo guardar el mundo elegido. Revisa la carpeta de datos.',
  'reason.selectedWorldNotListed': 'El vestíbulo no ofrece el mundo elegido.',
  'reason.worldEntryFailed': 'El vestíbulo no llevó al mundo de juego.',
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
};
