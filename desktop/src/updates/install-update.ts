/*
 * Asks the user about restarting and calls the given function only if they agree; any other answer
 * leaves everything as it is.
 */
import type { DesktopTabs } from '../window/desktop-tabs';

/**
 * Each number is a button's place in the list below, so both must keep the same order.
 */
const [LATER, RESTART_NOW] = [0, 1];

/** Offers to restart into the update that has downloaded. */
export async function installUpdate(tabs: DesktopTabs, restart: () => void): Promise<void> {
  const { update } = tabs;
  if (!update) throw new Error('No update has downloaded yet');
  const answer = await tabs.ask({
    message: `Restart Zarvo to update to ${update.version}?`,
    detail:
      'Zarvo backs up, closes, installs the update and opens again with the same tabs. Otherwise the update installs the next time Zarvo is closed.',
    buttons: ['Later', 'Restart now'],
    defaultId: RESTART_NOW,
    cancelId: LATER,
  });
  if (answer === RESTART_NOW) restart();
}
