import type { AccountAddress, AddressFields } from '@zarvo/native-contract/books/accounts/account-addresses';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';

/** For a field that a party needs because it is registered: its empty field says so. */
export const NEEDED_WITH_GSTIN = { required: true, title: 'Needed with a GST number' };

export const blankAddress: AddressFields = {
  address_1: '',
  address_2: '',
  place: '',
  mandal: '',
  district: '',
  state: '',
  state_code: '',
  pincode: '',
  phone: '',
  alternate_phone: '',
  contact_person: '',
  default_transport: '',
  email: '',
  gstin: '',
  aadhaar: '',
  pan: '',
  licenses: {},
};

/** Whether accounts of this type have a GSTIN and a trade name. */
export function isBusinessType(typeName: string): boolean {
  return /customer|supplier|bank/i.test(typeName);
}

/** The rows of an address that an account of this type has a use for; one that holds something always shows. */
export function addressFieldVisibility(
  { gstin, aadhaar }: Pick<AddressFields, 'gstin' | 'aadhaar'>,
  typeName: string,
): { showGst: boolean; showAadhaar: boolean } {
  return {
    showGst: !typeName || isBusinessType(typeName) || gstin !== '',
    showAadhaar: !typeName || /farmer/i.test(typeName) || aadhaar !== '',
  };
}

/** The GSTIN in capitals, with the state that its first two digits name. */
export function gstinWithStateCode(
  text: string,
  stateCode: string,
): Pick<AddressFields, 'gstin' | 'state_code'> {
  const gstin = text.toUpperCase();
  return { gstin, state_code: /^\d{2}/.exec(gstin)?.[0] ?? stateCode };
}

/**
 * The address with the shop's own state where it names none: most parties are neighbours, and one from elsewhere has
 * another state, typed or in his GSTIN.
 */
export function withUsualState(address: AddressFields, ownCode = ''): AddressFields {
  return address.state_code || address.state.trim() ? address : { ...address, state_code: ownCode };
}

/**
 * Whether a GSTIN was typed that the address didn't have. A new one needs the whole address with it; one that was saved
 * without may stay as it is.
 */
export function gstinChanged(gstin: string, saved: string): boolean {
  return gstin !== '' && gstin !== saved;
}

/**
 * What is doubtful about an account's new phone: bills take the number of an address before that of its account, and
 * would never have the new one.
 */
export function phoneDoubt(
  { phone: before, addresses }: Pick<Account, 'phone' | 'addresses'>,
  typed: string,
): string {
  const [own, now] = [before.trim(), typed.trim()];
  const apart = addresses.find(({ phone }) => phone && phone !== own && phone !== now);
  if (now === own || !apart) return '';
  const address = apart.place ? `the address in ${apart.place}` : 'its address';
  return `Bills go on with ${apart.phone}, which stands in ${address}: change it there, too.`;
}

/** The transport that a bill begins with: its own, or else the one that the party's goods usually go by. */
export function transportOrDefault(
  billTransport: string,
  address: Pick<AddressFields, 'default_transport'> | undefined,
): string {
  if (billTransport.trim()) return billTransport;
  return address?.default_transport.trim() || billTransport;
}

/** The address that stands for the account: its default, or else the first. */
export function ownAddress({ addresses, default_address_id }: Account): AccountAddress | undefined {
  return addresses.find(({ id }) => id === default_address_id) ?? addresses[0];
}
