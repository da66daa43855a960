/** The hero's tabs and his adventures. */

/** Data for the page's readers: the table comes drawn. */
const HeroAdventure = { render() {} };

Game.onPress('.tabItem[data-tab]', (tab) => location.assign(`/hero/${tab.dataset.tab}`));

Game.onPress('.adventureList .explore:not(.disabled)', async ({ dataset }) => {
  const { started } = await Game.post('/hero/adventures/explore', { tile: dataset.tile });
  if (started !== null) document.querySelector('#heroAdventure').innerHTML = started;
});

document.addEventListener('pointerover', ({ target }) => {
  const list = target.closest?.('.adventureList[data-moving]');
  if (!list) return;
  list.removeAttribute('data-moving');
  list.tBodies[0].append(list.tBodies[0].rows[0]);
});

/** Each timer counts from the moment it is first seen. */
setInterval(() => {
  for (const timer of document.querySelectorAll('.timerReact')) {
    timer.dataset.endsAt ??= Date.now() + timer.dataset.seconds * 1000;
    timer.textContent = clockText(Math.max(0, Math.round((timer.dataset.endsAt - Date.now()) / 1000)));
  }
}, 200);
