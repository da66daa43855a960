/** The combat simulator's form. The world itself reckons the fight. */

const RallyPointSimulators = {
  data: null,
  // Has to come before any choice of village or hero: showVillage and showBonus read what is kept
  // here.
  render({ combatSimulator }) {
    this.data = combatSimulator;
  },
  root: () => document.querySelector('#rallyPointSimulators'),
  // Gives null for a field that is not on the page, as the hero's are while he is not ticked.
  field: (name) => document.querySelector(`#combatSimulatorForm [name="${name}"]`),
  counts: (side) => [...document.querySelectorAll(`#combatSimulatorForm .troops.${side} input[data-t]`)],

  /** Anything changed: a result on the page is out of date now. */
  changed() {
    // A hero alone is enough to attack. Empty fields count as 0.
    const hasAttacker = this.field('hero').checked || this.counts('attack').some((input) => Number(input.value) > 0);
    document.querySelector('#simulate').disabled = !hasAttacker;
  },

  showHero() {
    const box = document.querySelector('.heroAttributes');
    box.replaceChildren();
    // The template is cloned, not emptied, so the hero can be ticked again and again, each time
    // with fresh fields.
    if (this.field('hero').checked) box.append(document.querySelector('.heroInputs').content.cloneNode(true));
  },

  /** The troops at home in the chosen village, and the hero only where he is. */
  showVillage() {
    const { amounts } = this.data.playerData.troops[this.field('village').value].own;
    // None at home, or no entry at all, leaves the field empty instead of showing 0.
    for (const input of this.counts('attack')) input.value = amounts[input.dataset.t] || '';
    this.field('hero').disabled = !amounts.t11;
    // Unticking by code sends no input event, so the hero's fields have to be cleared by the call
    // below.
    this.field('hero').checked = false;
    this.showHero();
  },

  showBonus() {
    const [strength, offPoints] = ['strength', 'offPoints'].map((name) => this.field(name));
    if (!strength) return;
    const { power } = this.data.gameData.bonus;
    // Each point adds the default power to a base of 100: 10 points at a power of 80 show 900. The
    // multiplication turns the field's text into a number.
    strength.nextElementSibling.textContent = 100 + strength.value * power.default;
    // Each point is worth a fifth of a percent, so 15 points show 3.0%.
    offPoints.nextElementSibling.textContent = `${(offPoints.value * 0.2).toFixed(1)}%`;
  },

  /** Everything the fight depends on. */
  entries() {
    // Fields of a hero who is not there are sent empty, so the names posted stay the same.
    const valueOf = (name) => this.field(name)?.value ?? '';
    // The side goes into the name, or the defender's counts would overwrite the attacker's of the
    // same kind.
    const countsOf = (side) => this.counts(side).map((input) => [`${side}-${input.dataset.t}`, input.value]);
    return {
      movement: document.querySelector('[name="movement"]:checked').value,
      hero: this.field('hero').checked,
      horse: this.field('horse')?.checked ?? false,
      defenderTribe: document.querySelector('.tribeSelection.defender .active i').className.match(/\d+/)[0],
      ...Object.fromEntries(['health', 'strength', 'offPoints'].map((name) => [name, valueOf(name)])),
      ...Object.fromEntries([...countsOf('attack'), ...countsOf('defence')]),
    };
  },
};

document.addEventListener('input', ({ target }) => {
  if (!target.closest('#combatSimulatorForm')) return;
  // The order matters: a new village unticks the hero and fills the counts, the bonus needs the
  // hero's fields in place, and changed judges the form as it then stands.
  if (target.name === 'village') RallyPointSimulators.showVillage();
  if (target.name === 'hero') RallyPointSimulators.showHero();
  RallyPointSimulators.showBonus();
  RallyPointSimulators.changed();
});

Game.onPress('.tribeSelection.defender span', (choice) => {
  for (const other of choice.parentElement.children) other.classList.toggle('active', other === choice);
  // Units are numbered through all tribes, ten to each: tribe 3 begins at 21, and its icons become
  // u21, u22 and so on.
  const first = (choice.firstElementChild.className.match(/\d+/)[0] - 1) * 10 + 1;
  const icons = document.querySelectorAll('.troops.defence .troopIcons i');
  icons.forEach((icon, index) => {
    icon.className = `unit u${first + index}`;
  });
  // The old counts belonged to another tribe's troops.
  for (const input of RallyPointSimulators.counts('defence')) input.value = '';
  RallyPointSimulators.changed();
});

Game.onPress('#simulate', async (button) => {
  const { results } = await Game.post('/simulator/fight', RallyPointSimulators.entries());
  if (results === null) return;
  document.querySelector('#rallyPointSimulators .results').innerHTML = results;
  // The same fight need not be asked for again; changed opens the button after the next entry.
  button.disabled = true;
});

/** The other screen comes out of its template, and this one goes in. */
Game.onPress('.subTabs_tabs a:not(.active)', (tab) => {
  for (const other of tab.parentElement.children) other.classList.toggle('active', other === tab);
  const root = RallyPointSimulators.root();
  const waiting = root.querySelector(':scope > template');
  // The tabs stay, and the waiting template is handled by itself.
  const shown = [...root.children].filter((child) => child !== waiting && !child.matches('.subTabs'));
  const put = document.createElement('template');
  // Appending moves the elements themselves, so what was typed is still there when this screen
  // returns.
  put.content.append(...shown);
  // The new template takes the old one's place, so the next change of tab finds one again.
  waiting.replaceWith(waiting.content, put);
});

// The Enter key would otherwise submit the form and load a page.
document.addEventListener('submit', (event) => {
  if (event.target.id === 'combatSimulatorForm') event.preventDefault();
});
