import type { AddressFields } from '@zarvo/native-contract/books/accounts/account-addresses';
import type { AccountFields } from '@zarvo/native-contract/books/accounts/accounts';
import type { EntryReturn } from '~/runtime/navigation/entry-return';
import { blankAddress, gstinWithStateCode } from '../account-addresses';
import { applyAccountPatch, blankAccount } from '../account-entry/account-patch';
import { isPartyLikeType } from '../account-rules';
import { titleCasePlace } from '../places';

export interface NewAccount {
  account: AccountFields;
  address: AddressFields;
  withAddress: boolean;
}

/**
 * The account that the screen begins with. What a bill knows of a party without an account is filled in already, its
 * telephone number once.
 */
export function startNewAccount(entry: EntryReturn | undefined, partyType: string): NewAccount {
  const { trade_name = '', phone, ...known } = { ...blankAddress, ...entry?.party };
  const address = { ...known, ...inTwoLines(known.address_1) };
  // Bills write their places in capitals, accounts don't.
  const place = titleCasePlace(address.place);
  const names = { legal_name: entry?.name ?? '', trade_name, city: place, phone };
  return {
    account: applyAccountPatch(blankAccount, names),
    address: { ...address, place, phone: '', ...gstinWithStateCode(address.gstin, address.state_code) },
    withAddress: partyType !== '',
  };
}

const LONGEST_LINE = 100;

/**
 * The street address in the two lines that an account has for it. Bills print three lines and more: what is too long
 * for the first goes on in the second.
 */
function inTwoLines(printed: string): Pick<AddressFields, 'address_1' | 'address_2'> {
  if (printed.length <= LONGEST_LINE) return { address_1: printed, address_2: '' };
  const start = printed.slice(0, LONGEST_LINE + 1);
  const end = [start.lastIndexOf(','), start.lastIndexOf(' ')].find(place => place > 0) ?? LONGEST_LINE;
  return { address_1: printed.slice(0, end).trimEnd(), address_2: printed.slice(end).replace(/^[\s,]+/, '') };
}

/** The place of the address is that of the account until another is typed. */
export function changeNewAccount(before: NewAccount, patch: Partial<AccountFields>): NewAccount {
  const { account, address } = before;
  const follows = patch.city !== undefined && (!address.place.trim() || address.place === account.city);
  return {
    ...before,
    account: applyAccountPatch(account, patch),
    address: follows ? { ...address, place: patch.city ?? '' } : address,
  };
}

/** A new type brings the address that is usual with it, unless the user has begun with one. */
export function chooseType(before: NewAccount, account_type: string, typeName: string): NewAccount {
  const after = changeNewAccount(before, { account_type });
  return isUntouched(before) ? { ...after, withAddress: isPartyLikeType(typeName) } : after;
}

function isUntouched({ account, address }: NewAccount): boolean {
  const { licenses, place, ...texts } = address;
  const typed = [...Object.values(texts), ...Object.values(licenses)].some(Boolean);
  return !typed && (!place || place === account.city);
}
