/*
 * Draws the login form of the game world, leaving out a field or the button if the `form` state
 * says so, and adding an error line after a failed try.
 */
import { html } from '../../html.ts';
import type { States } from '../../switches.ts';
import { type Answer, page } from '../../visit.ts';
import { cover } from '../frame/cover.ts';
import { deafness } from '../frame/deafness.ts';

export function loginPage(states: States, { failed = false } = {}): Answer {
  const { form } = states.login;
  // Fills both fields with 128 letters. The gate compares name and password exactly, so typing
  // after this text instead of replacing it fails.
  const prefilled = form === 'prefilled' ? 'x'.repeat(128) : '';
  return page(html`<!DOCTYPE html>
<html lang="en"><head><meta charset="utf-8"><title>Login</title><link rel="stylesheet" href="/static/game.css"></head>
<body class="login">
<form id="loginForm" method="post" action="/login.php">
  ${failed && html`<p class="error">Name or password is wrong.</p>`}
  ${form !== 'noName' && html`<input type="text" name="name" autocomplete="username" value="${prefilled}">`}
  ${form !== 'noPassword' && html`<input type="password" name="password" autocomplete="current-password" value="${prefilled}">`}
  ${form !== 'noButton' && html`<button type="submit">Login</button>`}
</form>
${cover(states)}
${deafness(states)}
</body></html>`);
}
