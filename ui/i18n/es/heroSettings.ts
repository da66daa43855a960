/*
 * Words the hero settings in Spanish, first for oasis raids and then for adventures. Each group
 * has field labels, save results and validation messages, and the adventure group adds a list with
 * its columns, the last outcome and the reason for waiting. Many defaults are typed into the
 * labels, such as 60 for minimum health, so changing a default in the program means editing the
 * label too. The interval labels take theirs through placeholders instead. Normal adventures share
 * the minimum health of the raid limits, and sharedHealth quotes that label, so keep both wordings
 * alike.
 */
import type { heroSettings as english } from '../en/heroSettings.ts';

/**
 * In the interval labels {{min}} and {{max}} are the defaults and {{low}} and {{high}} the
 * permitted range, but in the invalid messages {{min}} and {{max}} are the permitted range. Zero
 * also varies: it turns off the recent-raid and reward filters, yet for maxSendsPerDay it means no
 * raids. An interval may have equal ends, so 10–10 passes and 12–10 is refused. The reward note
 * adds four resources: 3 consumption points give 120 of each, 480 in total. If the shortest
 * adventure takes 60 minutes, a hard one is preferred up to 66. adventures.none means no
 * adventures available, adventures.empty that no list was read yet.
 */
export const heroSettings: Record<keyof typeof english, string> = {
  'hero.settings.title': 'Ajustes de decisión de oasis',
  'hero.settings.defaults': 'Por defecto',
  'hero.settings.rewardNote':
    'La recompensa es una estimación: 40 de cada recurso por punto de consumo de los animales que el modelo espera que mueran (160 en total por punto); los informes la calibran después.',
  'hero.settings.safetyTitle': 'Límites de seguridad del héroe',
  'hero.settings.safetyNote':
    'Los valores por defecto son para un simulacro prudente; puedes cambiarlos. Los cambios rigen desde la próxima decisión. Un atraco al que el héroe no sobreviviría se rechaza siempre.',
  'hero.settings.pacingTitle': 'Ritmo del héroe',
  'hero.settings.pacingNote':
    'Pausas en minutos, desde–hasta; cada espera se sortea dentro del intervalo. Los cambios rigen desde la próxima espera.',
  'hero.settings.recentRaidHours': 'Omitir si nuestro último atraco tiene menos de (horas, 0 = desactivado)',
  'hero.settings.minReward': 'Omitir si la recompensa estimada es menor que (recursos, 0 = desactivado)',
  'hero.settings.minHealthPercent':
    'Salud mínima del héroe para enviarlo (%, por defecto 60; oasis y aventuras normales)',
  'hero.settings.maxPredictedLossPoints': 'Pérdida de salud estimada máxima (puntos, por defecto 20)',
  'hero.settings.minHealthAfterPercent': 'Salud mínima tras el atraco (%, por defecto 40, al menos 1)',
  'hero.settings.minWinMargin': 'Margen de victoria mínimo, ataque ÷ defensa (por defecto 1.5, 0.3–5)',
  'hero.settings.maxSendsPerDay': 'Atracos al día (por defecto 6, 0 = ninguno)',
  'hero.settings.radiusFields': 'Radio de escaneo, casillas (por defecto 7)',
  'hero.settings.excludeFarmList': 'Omitir los oasis de cualquier lista de vacas',
  'hero.settings.avoidAutoDodgeWindows': 'Omitir cuando AutoDodge vaya a enviar tropas (activado por defecto)',
  'hero.settings.decisionIntervalMinutes':
    'Pausa entre decisiones / atracos del héroe, minutos (por defecto {{min}}–{{max}}, permitido {{low}}–{{high}})',
  'hero.settings.discoveryIntervalMinutes':
    'Pausa entre exploraciones de oasis y comprobaciones en reposo (minutos, por defecto {{min}}–{{max}}, permitido {{low}}–{{high}})',
  'hero.settings.from': 'desde',
  'hero.settings.to': 'hasta',
  'hero.settings.save': 'Guardar',
  'hero.settings.saved': 'Guardado.',
  'hero.settings.failed': 'No se pudieron guardar los ajustes.',
  'hero.settings.invalid.skipRecentOwnRaidHours':
    'Horas desde el último atraco: un número entero de {{min}} a {{max}}.',
  'hero.settings.invalid.minExpectedRewardResources': 'Recompensa mínima: un número entero de {{min}} a {{max}}.',
  'hero.settings.invalid.minHealthPercent': 'Salud mínima: un número entero de {{min}} a {{max}}.',
  'hero.settings.invalid.maxPredictedLossPoints': 'Pérdida máxima: un número entero de {{min}} a {{max}}.',
  'hero.settings.invalid.minHealthAfterPercent': 'Salud tras el atraco: un número entero de {{min}} a {{max}}.',
  'hero.settings.invalid.minWinMargin': 'Margen de victoria: de {{min}} a {{max}} en pasos de {{step}}.',
  'hero.settings.invalid.maxSendsPerDay': 'Atracos al día: un número entero de {{min}} a {{max}}.',
  'hero.settings.invalid.radiusFields': 'Radio de escaneo: un número entero de {{min}} a {{max}}.',
  'hero.settings.invalid.decisionIntervalMinutes':
    'Pausa de decisión: minutos enteros de {{min}} a {{max}}, y «desde» no puede superar a «hasta».',
  'hero.settings.invalid.discoveryIntervalMinutes':
    'Pausa de exploración: minutos enteros de {{min}} a {{max}}, y «desde» no puede superar a «hasta».',
  'hero.adventures.title': 'Aventuras',
  'hero.adventures.note':
    'Con el interruptor activado, el héroe va a las aventuras aptas en el orden elegido: la primera de la lista (por defecto) o la más corta (se prefiere una difícil si dura como mucho un 10 % más). En simulacro el bot solo anota qué exploraría; «Explorar» se pulsa solo en modo real. Por lo demás, la lista se lee como mucho cada 3 horas.',
  'hero.adventures.settings.enabled': 'Enviar al héroe de aventuras (desactivado por defecto)',
  'hero.adventures.settings.minHealthHardPercent':
    'Salud mínima del héroe para aventuras difíciles (%, por defecto 80; 100 = solo con salud completa)',
  'hero.adventures.settings.maxDurationMinutes': 'Aventura más larga, solo ida (minutos, por defecto 60)',
  'hero.adventures.settings.order': 'Orden de las aventuras',
  'hero.adventures.settings.order.list': 'La primera de la lista (por defecto)',
  'hero.adventures.settings.order.shortest': 'La más corta (o una difícil, hasta un 10 % más)',
  'hero.adventures.settings.sharedHealth':
    'Las aventuras normales usan la «Salud mínima del héroe para enviarlo» de los límites de seguridad: {{value}} %.',
  'hero.adventures.settings.save': 'Guardar',
  'hero.adventures.settings.saved': 'Ajustes de aventuras guardados.',
  'hero.adventures.settings.failed': 'No se pudieron guardar los ajustes de aventuras.',
  'hero.adventures.settings.invalid.minHealthHardPercent':
    'Salud para aventuras difíciles: un número entero de {{min}} a {{max}}.',
  'hero.adventures.settings.invalid.maxDurationMinutes':
    'Aventura más larga: un número entero de minutos de {{min}} a {{max}}.',
  'hero.adventures.settings.invalid.order': 'Orden de las aventuras: elige la primera de la lista o la más corta.',
  'hero.adventures.lastOutcome': 'Última aventura',
  'hero.adventures.next': 'Próxima revisión de aventuras',
  'hero.adventures.updated': 'Lista leída',
  'hero.adventures.failure':
    'La última lectura falló ({{age}}): no se pudo confirmar la lista de aventuras ({{detail}}). Se muestra la última lista válida.',
  'hero.adventures.none': 'Ahora mismo no hay aventuras disponibles.',
  'hero.adventures.empty': 'Aún no se ha leído la lista de aventuras.',
  'hero.adventures.column.place': 'Lugar',
  'hero.adventures.column.distance': 'Distancia',
  'hero.adventures.column.duration': 'Duración',
  'hero.adventures.column.danger': 'Peligro',
  'hero.adventures.column.explore': 'Explorar en el juego',
  'hero.adventures.danger.hard': 'Difícil',
  'hero.adventures.danger.normal': 'Normal',
  'hero.adventures.explore.enabled': 'Disponible',
  'hero.adventures.explore.disabled': 'No disponible',
  'hero.adventures.outcome.none': 'Ninguna todavía',
  'hero.adventures.outcome.dryRun': 'Simulacro: exploraría la n.º {{number}} {{place}} ({{age}})',
  'hero.adventures.outcome.started': 'Iniciada la n.º {{number}} {{place}}, llegada {{arrival}} ({{age}})',
  'hero.adventures.outcome.notStarted': '«Explorar» no inició la n.º {{number}} {{place}} ({{age}})',
  'hero.adventures.outcome.unknown': 'Resultado desconocido n.º {{number}} {{place}} ({{age}})',
  'hero.adventures.outcome.notPressed': 'No se pulsó: {{reason}} ({{age}})',
  'hero.adventures.outcome.skipped': 'Omitida: {{reason}} ({{age}})',
  'hero.adventures.wait.off': 'Las aventuras están desactivadas',
  'hero.adventures.wait.due': 'En el próximo ciclo del héroe',
  'hero.adventures.wait.in': 'En {{time}}',
  'hero.adventures.wait.onAdventure': 'El héroe está de aventura; se espera una lectura que lo muestre en casa',
  'hero.adventures.wait.unknownWaitHome': 'Se espera una lectura que muestre al héroe en casa',
  'hero.adventures.wait.heroAway': 'El héroe está fuera',
  'hero.adventures.wait.noCandidate': 'Ninguna aventura de la lista cumple los límites',
  'hero.adventures.wait.stateUnreadable': 'No se puede leer el estado de las aventuras',
};
