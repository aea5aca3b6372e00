/*
 * Signs out of an offline session in a real browser page, against a scripted host. The question is
 * first turned down and then accepted, and the calls to setSession show which answer let the
 * sign-out through.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { QuestionDialog } from '~/kit/question/question-dialog';
import { setActiveSession } from '~/runtime/session/active-session';
import { signOut } from './sign-out';
import { forgetShop, scriptShop, showInPage } from './testing/scripted-shop';

afterEach(forgetShop);

test('whoever signs out without the internet is told first that nobody gets in again', async () => {
  const { bridge } = scriptShop();
  const year = { storeId: 'lakshmi', ledgerId: 'year-25', apiBaseUrl: '', headers: {} };
  setActiveSession({ ...year, mode: 'managed_primary', offline: true });
  const { screen } = await showInPage(<QuestionDialog />);
  const stays = signOut(bridge);
  await expect.element(screen.getByText(/nobody can sign in again/)).toBeVisible();
  // Enter leaves the question without agreeing, so signOut returns before it reaches the bridge.
  await userEvent.keyboard('{Enter}');
  await stays;
  expect(bridge.setSession).not.toHaveBeenCalled();

  // The active session is untouched and still offline, so the question comes again.
  const leaves = signOut(bridge);
  await userEvent.click(screen.getByRole('button', { name: 'Sign out' }));
  await leaves;
  expect(bridge.setSession).toHaveBeenCalledWith({ token: '' });
});
