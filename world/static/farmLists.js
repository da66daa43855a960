/** The farm lists' controls. Nothing here loads a new page but a row's edit, duplicate and delete. */

const FarmLists = {
  wrapperOf: (element) => element.closest('.farmListWrapper'),
  idOf: (wrapper) => wrapper.querySelector('.dragAndDrop').dataset.list,
  wrapperOfList: (id) => document.querySelector(`.dragAndDrop[data-list="${id}"]`).closest('.farmListWrapper'),
  boxesOf: (wrapper) => [...wrapper.querySelectorAll('[name="selectOne"]')],
  // Groups digits by threes, so 1234567 becomes 1,234,567; `\B` keeps a separator from standing
  // before 123456. The invisible marks around it force left-to-right order, and are part of the
  // text for whoever reads it back.
  amount: (value) => `\u202d${String(value).replace(/\B(?=(\d{3})+$)/g, document.documentElement.dataset.thousands ?? ',')}\u202c`,

  /** Posts fields while a sign tells that an answer is awaited. */
  async ask(address, fields) {
    document.body.insertAdjacentHTML('beforeend', '<div class="loadingIndicator">Loading</div>');
    try {
      return await Game.post(address, fields);
    } finally {
      // Runs after a failure too, so the sign never stays behind; the error still reaches the
      // caller.
      document.querySelector('.loadingIndicator').remove();
    }
  },

  /** Brings select-all and the footer in line with the ticked rows. */
  showSelection(wrapper) {
    const all = wrapper.querySelector('[name="selectAll"]');
    // A list without a select-all box has no selection to show, and `selectable` relies on that
    // box.
    if (!all) return;
    const rows = this.selectable(wrapper);
    // `every` is true for no rows at all, so the length keeps select-all unticked in an empty
    // list.
    all.checked = rows.length > 0 && rows.every((box) => box.checked);
    // Counts all ticked rows, including risky ones ticked by hand that select-all would pass over.
    const ticked = this.boxesOf(wrapper).filter((box) => box.checked);
    const troops = ticked.map((box) => box.closest('.slot').querySelector('.troops').dataset);
    for (const entry of wrapper.querySelectorAll('.summedTroops > span')) {
      const { unit, available } = entry.dataset;
      // Two ticked rows with 5 and 10 of a unit, of which 40 are available, show as 15/40.
      const selected = troops.reduce((sum, row) => sum + (row.unit === unit ? Number(row.count) : 0), 0);
      entry.querySelector('.value').textContent = `${this.amount(selected)}/${this.amount(available)}`;
    }
  },

  /** The boxes that select-all takes along. */
  selectable(wrapper) {
    // With `data-only-safe`, rows whose last raid shows losses or a defeat are left out, as
    // disabled ones are in any case.
    const onlySafe = wrapper.querySelector('[name="selectAll"]').hasAttribute('data-only-safe');
    const isRisky = (box) => box.closest('.slot').querySelector('.attack_lost_small, .attack_won_withLosses_small');
    return this.boxesOf(wrapper).filter((box) => !box.disabled && !(onlySafe && isRisky(box)));
  },

  /** Shows running raids and the troops that are left. */
  showLists(lists) {
    for (const { id, status, troops } of lists) {
      const wrapper = this.wrapperOfList(id);
      wrapper.querySelector('.farmListStatus').textContent = status;
      for (const entry of wrapper.querySelectorAll('.summedTroops > span')) {
        // A unit that the answer doesn't name has none left. The number is stored on the entry
        // first, because `showSelection` reads it from there.
        entry.dataset.available = troops[entry.dataset.unit] ?? 0;
      }
      this.showSelection(wrapper);
    }
  },

  /** Start buttons come back where the village can man a row. */
  releaseButtons(lists) {
    document.querySelector('.startAllFarmLists').disabled = false;
    for (const { id, canStart } of lists) {
      // Lists missing from the answer keep their buttons as they are.
      for (const button of this.wrapperOfList(id).querySelectorAll('.startFarmList')) button.disabled = !canStart;
    }
  },

  closeMenu: () => document.querySelector('.contextMenuWrapper')?.remove(),
};

document.addEventListener('change', ({ target }) => {
  const wrapper = FarmLists.wrapperOf(target);
  if (!wrapper) return;
  // Ticking by script fires no change event, so this doesn't call itself, and the sums are brought
  // up to date once below.
  if (target.name === 'selectAll') for (const box of FarmLists.selectable(wrapper)) box.checked = target.checked;
  FarmLists.showSelection(wrapper);
});

Game.onPress('.startFarmList, .startAllFarmLists', async (button) => {
  if (button.matches('.disabled, [aria-disabled="true"]')) return;
  const wrapper = FarmLists.wrapperOf(button);
  // A button outside any list sends no list and no targets.
  const ticked = wrapper ? FarmLists.boxesOf(wrapper).filter((box) => box.checked) : [];
  // Done before the request goes out, so that no second start can be pressed while the first one
  // is under way.
  for (const each of document.querySelectorAll('.startFarmList, .startAllFarmLists')) each.disabled = true;
  const { lists, restMs } = await Game.post('/farm-lists/start', {
    targets: ticked.map((box) => box.dataset.slotId),
    ...(wrapper && { list: FarmLists.idOf(wrapper) }),
  });
  // Unticked before `showLists`, which counts the ticked rows anew.
  for (const box of ticked) box.checked = false;
  FarmLists.showLists(lists);
  // The answer itself says how many milliseconds the buttons still rest.
  setTimeout(() => FarmLists.releaseButtons(lists), restMs);
});

Game.onPress('a.expandCollapse', async (link) => {
  const wrapper = FarmLists.wrapperOf(link);
  // `toggle` answers the new state, which sets the opposite class and goes to the server.
  const expanded = wrapper.classList.toggle('expanded');
  wrapper.classList.toggle('collapsed', !expanded);
  const { rows } = await FarmLists.ask('/farm-lists/expand', { list: FarmLists.idOf(wrapper), expanded });
  // The old rows go only when the new ones are here, and must go, or each row would stand there
  // twice.
  wrapper.querySelector('.slotsWrapper')?.remove();
  wrapper.insertAdjacentHTML('beforeend', rows);
});

Game.onPress('.openContextMenu > a', (opener) => {
  const cell = opener.parentElement;
  // Looked up before the menu closes, since closing removes it. So a second press on the same
  // opener only closes, and a press on another moves the menu.
  const wasOpen = cell.querySelector('.contextMenuWrapper');
  FarmLists.closeMenu();
  if (wasOpen) return;
  const onOff = cell.closest('.slot').matches('.disabled') ? ['activate', 'Activate'] : ['deactivate', 'Deactivate'];
  const entries = [['edit', 'Edit'], ['duplicate', 'Duplicate'], onOff, ['delete', 'Delete']];
  const buttons = entries.map(([name, text]) => `<button type="button" class="${name}">${text}</button>`);
  cell.insertAdjacentHTML(
    'beforeend',
    `<div class="contextMenuWrapper"><div class="contextMenu">${buttons.join('')}</div></div>`,
  );
});

Game.onPress('.contextMenu button', async (entry) => {
  const row = entry.closest('.slot');
  const box = row.querySelector('[name="selectOne"]');
  // The button's class is the very word the server gets, so it must stay its only class.
  const change = entry.className;
  const target = box.dataset.slotId;
  // This takes the pressed button out of the page, so its row had to be found before.
  FarmLists.closeMenu();
  if (change === 'edit') {
    Game.openDialog(`/farm-lists/target?target=${target}`);
    return;
  }
  const { lists } = await FarmLists.ask('/farm-lists/target', { target, change });
  // These change which rows there are, so the page is loaded anew instead of being patched.
  if (change === 'duplicate' || change === 'delete') {
    location.reload();
    return;
  }
  // With a second argument `toggle` sets the class and answers it: true for `deactivate`, false
  // for `activate`. The box follows, which keeps a disabled row out of select-all.
  box.disabled = row.classList.toggle('disabled', change === 'deactivate');
  box.checked = false;
  FarmLists.showLists(lists);
  FarmLists.releaseButtons(lists);
});

Game.onPress('.saveTarget', async ({ dataset, parentElement }) => {
  const count = parentElement.querySelector('[name="count"]').value;
  // Awaited, because a reload at once could cut the request off.
  await Game.post('/farm-lists/target', { target: dataset.target, change: 'edit', count });
  location.reload();
});

document.addEventListener('keydown', ({ key }) => {
  if (key === 'Escape') FarmLists.closeMenu();
});
