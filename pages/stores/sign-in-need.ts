/** The sign-in has run out or was ended, or this device was removed from the company that it works in. */
export type SignInNeed = 'expired' | 'removed';

export const SIGN_IN_NEEDS: Record<SignInNeed, { strong: string; text: string }> = {
  expired: { strong: 'Your sign-in has run out', text: ': sign in again to go on working in these books.' },
  removed: { strong: 'This device was removed from the company', text: ': sign in again to add it back.' },
};

/** The sentence on why there is no company to open. */
export function noCompanyText(need: SignInNeed | null): string {
  if (need !== 'removed') return 'No companies in this account.';
  const { strong, text } = SIGN_IN_NEEDS.removed;
  return strong + text;
}
