/** What lies in front of the game in its own window. */
export const gameWindow = {
  'gameWindow.title': 'Your bot plays in the next tab',
  'gameWindow.watch': "To watch, select the game's tab at the top of this window.",
  'gameWindow.keyboard':
    'While you watch, each of its presses takes the keyboard: what you type meanwhile, in any program, can end up in the game. Come back to this tab before you type.',
};
