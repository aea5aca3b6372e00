import { BLANK_PARTY } from '@zarvo/bill-model/bill-draft';
import { partyWord } from '@zarvo/bill-model/document-types';
import type { AccountAddress } from '@zarvo/native-contract/books/accounts/account-addresses';
import type { AccountType } from '@zarvo/native-contract/books/accounts/account-types';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import type { BillParty } from '@zarvo/native-contract/books/document-fields';
import { cleanGstin, gstinStateCode } from '@zarvo/values/gstin';
import type { CloseRanks, PickOption } from '~/kit/choose/fuzzy-search';
import type { LookupColumn } from '~/kit/choose/lookup-rows';
import { optionsByLabel } from '~/kit/choose/option-order';
import { formatDrCr } from '~/kit/figures/formats';
import { ranksByType } from '~/masters/account-lookup';
import { accountName, debitBalance } from '~/masters/account-rules';

/** One address of an account, or the account itself where it has none. */
export interface PartyOption extends PickOption {
  account: Account;
  address?: AccountAddress | undefined;
  /** What the party owes, below zero for what it is owed. */
  balance: number;
}

/** Whom a document can be made out to, by name. Typed letters mean whoever is usual there before all others. */
export function partyOptions(
  accounts: readonly Account[],
  types: readonly Pick<AccountType, 'id' | 'name'>[] = [],
  documentType = 'SIN',
): PartyOption[] {
  const ranksOf = ranksByType(types, partyWord(documentType));
  const options = accounts.flatMap(account => {
    const ranks = ranksOf.get(account.account_type);
    return account.addresses.length
      ? account.addresses.map(address => partyOption(account, ranks, address))
      : [partyOption(account, ranks)];
  });
  return optionsByLabel(options);
}

function partyOption(account: Account, ranks?: CloseRanks, address?: AccountAddress): PartyOption {
  const { trade_name, legal_name, alias, phone, city } = account;
  const words = [trade_name, legal_name, alias, phone, city, address?.place, address?.gstin, address?.phone];
  return {
    value: partyOptionValue(account.id, address?.id),
    label: accountName(account),
    description: address?.place || city,
    keywords: words.filter(Boolean).join(' '),
    ranks,
    account,
    address,
    balance: debitBalance(account),
  };
}

/** The value of a party's option; empty for a party that is no saved account. */
export function partyOptionValue(accountId: string, addressId = ''): string {
  return accountId && addressId ? `${accountId}:${addressId}` : accountId;
}

export function partyFromAccount(account: Account, address?: AccountAddress): BillParty {
  const gstin = address?.gstin ?? '';
  return {
    ...BLANK_PARTY,
    account_id: account.id,
    address_id: address?.id ?? '',
    name: account.display_name || account.trade_name || account.legal_name,
    legal_name: account.legal_name,
    address_1: address?.address_1 ?? '',
    address_2: address?.address_2 ?? '',
    state_name: address?.state ?? '',
    mandal: address?.mandal ?? '',
    district: address?.district ?? '',
    place: address?.place || account.city,
    gstin,
    state_code: address?.state_code || gstinStateCode(gstin),
    pincode: address?.pincode ?? '',
    aadhaar: address?.aadhaar ?? '',
    pan: address?.pan || account.pan,
    phone: address?.phone || account.phone,
    email: address?.email || account.email,
  };
}

/** The change with the state that its GSTIN names, since a GSTIN tells which state its owner is in. */
export function withGstinState(patch: Partial<BillParty>): Partial<BillParty> {
  if (patch.gstin === undefined) return patch;
  const gstin = cleanGstin(patch.gstin);
  const stateCode = gstinStateCode(gstin);
  return { ...patch, gstin, ...(stateCode && { state_code: stateCode }) };
}

/** The text of a balance; nothing for 0. */
export function balanceText(balance: number): string {
  return formatDrCr(balance, balance < 0);
}

export const PARTY_LOOKUP_WIDTH = 760;
export const PARTY_LOOKUP_COLUMNS: readonly LookupColumn<PartyOption>[] = [
  { key: 'account', title: 'Account', width: 'minmax(0, 1fr)', render: ({ label }) => label },
  { key: 'place', title: 'Place', width: '9rem', render: ({ description }) => description },
  { key: 'gstin', title: 'GSTIN', width: '10.5rem', render: ({ address }) => address?.gstin },
  {
    key: 'balance',
    title: 'Balance',
    width: '8.5rem',
    align: 'right',
    render: ({ balance }) => balanceText(balance),
  },
];
