import { singleSpaced } from '@zarvo/values/format';
import { stateCode, stateName } from '@zarvo/values/states';
import type { FiledParty } from './filed-bill';

// How the government's portal wants texts and names to be written.

/** Marks that the portal refuses become blanks; what doesn't fit is cut. */
export function plainText(text: string, most: number): string {
  const straight = text.replace(/[‘’]/g, "'").replace(/[–—]/g, '-');
  return singleSpaced(straight.replace(/[^\p{L}\p{M}\p{N} .,;:'()/&+#%@*_-]/gu, ' '))
    .slice(0, most)
    .trim();
}

/** Without what says nothing: the portal takes an empty field for a wrong one. */
export function filledIn<Fields extends object>(fields: Fields): Fields {
  const entries = Object.entries(fields).filter(
    ([, value]) => value !== '' && value !== null && value !== undefined,
  );
  return Object.fromEntries(entries) as Fields;
}

/** Two digits; empty when neither the party's code nor its state is known. */
export function partyState({ state_code, state_name }: FiledParty): string {
  return stateName(state_code) ? state_code : stateCode(state_name);
}

/** Many shops know of a customer's address no more than the town. */
export function streetOf({ address_1, place }: Pick<FiledParty, 'address_1' | 'place'>): string {
  return address_1.trim() || place;
}

export function vehicleNumber(text: string): string {
  return text.replace(/[\s-]/g, '').toUpperCase();
}

export function isService(hsn: string): boolean {
  return hsn.startsWith('99');
}

/** Everything is sold by the piece. */
export function unitCode(hsn: string): string {
  return isService(hsn) ? 'NA' : 'NOS';
}
