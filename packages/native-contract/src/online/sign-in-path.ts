/** The sign-in form, after which the page opens that was asked for. `ended` tells who was signed in until now. */
export function signInPath(page: string, ended = false): string {
  return `/?${new URLSearchParams({ ...(ended && { view: 'signed-out' }), ...(page !== '/' && { page }) })}`;
}
