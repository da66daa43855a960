/** Movements and sending troops. */

/** Marks an attack for the person's own use. */
function markAttackSymbol(movement) {
  document.querySelector(`.markAttack[onclick*="(${movement})"]`).classList.toggle('marked');
}

/** A count in the send form fills the field beside it. */
Game.onPress('#troops td a', (link) => {
  if ('dead' in link.dataset) return;
  link.closest('td').querySelector('input').value = link.textContent.replace(/\D/g, '');
});

/** Troops that come home join the others on an open page too. Attacks stay as they were drawn. */
setInterval(async () => {
  const own = document.querySelector('#unitRowAtTown');
  const home = [...document.querySelectorAll('.inReturn')].filter((table) => table.querySelector('.timer').dataset.value === '0');
  if (!own || home.length === 0) return;
  const heading = document.querySelector('h4.spacer');
  heading.textContent = heading.textContent.replace(/\d+/, (incoming) => incoming - home.length);
  for (const table of home) table.remove();
  const answer = await fetch(`/rally-point/troops?village=${own.closest('table').dataset.did}`);
  own.outerHTML = await answer.text();
}, 500);
