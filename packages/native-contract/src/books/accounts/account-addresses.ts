import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';
import { textUpTo } from '../text-up-to';

export const addressFields = z.object({
  address_1: textUpTo(100),
  address_2: textUpTo(100),
  place: textUpTo(100),
  mandal: textUpTo(100),
  district: textUpTo(100),
  state: textUpTo(100),
  /** The two digits that a GSTIN begins with. */
  state_code: textUpTo(40),
  pincode: textUpTo(40),
  phone: textUpTo(40),
  alternate_phone: textUpTo(20),
  contact_person: textUpTo(60),
  /** The transport that the party's goods usually go by. */
  default_transport: textUpTo(60),
  email: textUpTo(200),
  gstin: textUpTo(40),
  aadhaar: textUpTo(40),
  pan: textUpTo(40),
  /** Numbers by the key of the licence. */
  licenses: z.record(textUpTo(100), textUpTo(200)),
});

export type AddressFields = z.infer<typeof addressFields>;

export interface AccountAddress extends AddressFields {
  id: string;
  account: string;
}

const body = z.extend(addressFields, { account: z.string() });

/** The first address of an account becomes its default. */
export const createAccountAddress = endpoint('POST', '/api/zarvo/account-addresses', { body }).answers<{
  data: string;
}>();
/** Saved bills keep the address that they recorded. */
export const updateAccountAddress = endpoint('PATCH', '/api/zarvo/account-addresses/:id', { body }).answers();

/** The same two for pages without an opened year of their own. */
export const createAddressRecord = endpoint('POST', '/api/collections/accounts_addresses/records', {
  body,
}).answers<{ data: string }>();
export const updateAddressRecord = endpoint('PATCH', '/api/collections/accounts_addresses/records/:id', {
  body,
}).answers();
