/** What every game page does by itself. Each page family adds a script of its own beside this one. */

/** Data for the page's readers: nothing is drawn from it here. */
const VillageBoxes = { render() {} };
const PlayerProfile = { render() {} };

const Game = {
  /** Posts fields and answers what the world says. */
  async post(address, fields = {}) {
    const answer = await fetch(address, { method: 'POST', body: new URLSearchParams(fields) });
    return answer.json();
  },
  /** Brings markup of the world into the page: a dialog is its own last element. */
  async openDialog(address) {
    const answer = await fetch(address);
    document.body.insertAdjacentHTML('beforeend', await answer.text());
  },
  closeDialog() {
    document.querySelector('.dialogOverlay')?.remove();
  },
  /** Calls an action for presses on any element a selector names, now or later in the page. */
  onPress(selector, act) {
    document.addEventListener('click', (event) => {
      const control = event.target.closest?.(selector);
      if (control) act(control, event);
    });
  },
};

function showCancelBuildingDialog(order) {
  Game.openDialog(`/village/cancel-order?order=${order}`);
}

Game.onPress('a[href="#"]', (_link, event) => event.preventDefault());
Game.onPress('.dialogCancelButton', (control) => control.hasAttribute('data-stuck') || Game.closeDialog());
Game.onPress('.newsDialog .close', (control) =>
  control.closest('.dialog').querySelector('.dialogCancelButton').click(),
);
Game.onPress('button.finishNow', () => Game.openDialog('/village/finish-now'));
Game.onPress('#finishNowDialog .use', async (button) => {
  button.disabled = true;
  const { finished } = await Game.post('/village/finish-now');
  if (finished) location.assign(location.pathname);
});
Game.onPress('.confirmCancel', async (button) => {
  await Game.post('/village/cancel-order', { order: button.dataset.order });
  location.assign(location.pathname);
});

/** Countdowns change both attributes and the text in one step. */
const clockText = (seconds) =>
  [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60]
    .map((part, index) => (index ? String(part).padStart(2, '0') : part))
    .join(':');
const openedAt = performance.now();
let elapsed = 0;
setInterval(() => {
  const passed = Math.floor((performance.now() - openedAt) / 1000) - elapsed;
  if (passed < 1) return;
  elapsed += passed;
  for (const timer of document.querySelectorAll('.timer[counting="down"]')) {
    if (timer.getAttribute('value') !== timer.dataset.value) continue;
    const left = Math.max(0, Number(timer.dataset.value) - passed);
    timer.setAttribute('value', left);
    timer.dataset.value = left;
    timer.textContent = clockText(left);
  }
}, 200);

/** Content the world marked as late comes with all its children at once. */
document.addEventListener('DOMContentLoaded', () => {
  for (const template of document.querySelectorAll('template[data-after]')) {
    setTimeout(() => {
      template.closest('[data-state="loading"]')?.setAttribute('data-state', 'ready');
      template.replaceWith(template.content);
    }, Number(template.dataset.after));
  }
});
