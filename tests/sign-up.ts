import type { Typist } from './typing';

export const COMPANY = 'Sri Lakshmi Traders';
export const EMAIL = 'lakshmi@example.in';
export const PASSWORD = 'a long password';

/** Signs up as a new user does at the first start. */
export async function signUp(typist: Typist): Promise<void> {
  await typist.arrivesAt('Email');
  await typist.press('F9');
  await typist.arrivesAt('Your name');
  await typist.fill([
    ['Your name', 'Lakshmi'],
    ['Business name', COMPANY],
    ['GSTIN', '37ABCDE1234F1ZZ'],
    ['Place', 'Guntur'],
    ['Email', EMAIL],
    ['Password', PASSWORD],
  ]);
  await typist.press('F3');
}

/** Signs the same user in on another computer. */
export async function signIn(typist: Typist): Promise<void> {
  await typist.arrivesAt('Email');
  await typist.fill([
    ['Email', EMAIL],
    ['Password', PASSWORD],
  ]);
  await typist.press('F3');
}
