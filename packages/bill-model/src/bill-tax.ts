import type { BillParty } from '@zarvo/native-contract/books/document-fields';
import { isRegistered } from '@zarvo/values/gstin';
import { stateName } from '@zarvo/values/states';
import type { BillTax } from './bill-line';

/**
 * How a bill to this party is taxed: integrated tax goes to another state. Where the company's own state isn't
 * known, what the bill had before stays.
 */
export function billTaxFor(
  party: Pick<BillParty, 'gstin' | 'state_code'>,
  companyState: string,
  wasIgst = false,
): BillTax {
  // Half a code, as it is being typed, is no other state.
  const isElsewhere = stateName(party.state_code) !== '' && party.state_code !== companyState;
  return { hasGstin: isRegistered(party.gstin), isIgst: companyState ? isElsewhere : wasIgst };
}
