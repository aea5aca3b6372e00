/*
 * Holds the ordered list of onboarding steps and answers questions about it from an
 * `OnboardingStatus`. The functions are pure: they keep nothing between calls, so a caller that
 * passes the same status gets answers that agree. Being done and being open are separate
 * questions, answered from different parts of the status, and a caller asks whether a step is open
 * before it uses the step's address.
 */
import type { OnboardingStatus } from '@zarvo/native-contract/books/onboarding/onboarding';
import { companyFieldName } from '../company-field-names';

/**
 * Except for 'view', a key is also the name of that step's flag in the status's `steps`.
 */
export type FirstStepKey = 'details' | 'account' | 'item' | 'bill' | 'view';

export interface FirstStep {
  readonly key: FirstStepKey;
  readonly name: string;
  readonly note: string;
  /** The screen's menu code and name. */
  readonly screen: string;
  /**
   * Written for someone who is already on the step's screen, while `note` describes the step from
   * outside.
   */
  readonly direction: string;
}

/**
 * The order is meaningful: the first step not done is the current one, and the panel takes numbers
 * and letters from the positions.
 */
export const FIRST_STEPS: readonly FirstStep[] = [
  {
    key: 'details',
    name: 'Your shop’s details',
    note: 'The address and mobile number your bills print, and what the shop sells.',
    screen: '8 A Company Details',
    direction:
      'Fill in the address, city, pincode and mobile number (marked in red), tick what the shop sells, then save.',
  },
  {
    key: 'account',
    name: 'Add your first customer',
    note: 'Someone who buys from you on credit: their name and village or town.',
    screen: '2 A Add account',
    direction: 'Type the customer’s name and their village or town; the rest can wait. Then save.',
  },
  {
    key: 'item',
    name: 'Add your first product',
    note: 'Its name, GST rate and HSN code, then each pack size you sell with its code and price.',
    screen: '3 C Groups, new group',
    direction:
      'Type the product’s name, choose its GST rate and type its HSN code. Below, choose a packing (pack size) and type its item code and sale price. Then save.',
  },
  {
    key: 'bill',
    name: 'Make your first bill',
    note: 'A credit sale of the product to the customer.',
    screen: '1 F N New sale',
    direction:
      'Choose the bill’s type if it has none. In Customer, type the first letters of the name and pick it; then do so for the product. Type how many under Units, not Cases, and save.',
  },
  {
    key: 'view',
    name: 'Print the bill',
    note: 'The saved bill, ready to print on paper or as a PDF.',
    screen: '1 Y All Bills',
    direction:
      'This is your saved bill. Print it on paper or as a PDF, then finish: Home will show your own shortcuts.',
  },
];

/**
 * Looking at the bill counts as done only when the steps as a whole are finished.
 */
export function isStepDone({ steps }: OnboardingStatus, key: FirstStepKey): boolean {
  return key === 'view' ? steps.finished : steps[key];
}

/**
 * With details and account done but not item, this gives item, even if a bill has been made
 * already. It gives undefined when the steps are not active or all are done.
 */
export function currentFirstStep(status: OnboardingStatus): FirstStep | undefined {
  return status.active ? FIRST_STEPS.find(({ key }) => !isStepDone(status, key)) : undefined;
}

/**
 * Company details can be opened from the start; the middle steps wait for the books, and viewing
 * waits for the id of a first bill.
 */
export function isStepOpen({ books, first_bill }: OnboardingStatus, key: FirstStepKey): boolean {
  if (key === 'details') return true;
  return key === 'view' ? first_bill !== '' : books;
}

/**
 * For 'view' the address ends in the bill's id, so it leads to a bill only once `isStepOpen` is
 * true for that key.
 */
export function firstStepAddress({ first_bill }: OnboardingStatus, key: FirstStepKey): string {
  switch (key) {
    case 'details':
      return '/settings/company';
    case 'account':
      return '/accounts/add';
    case 'item':
      return '/stock/groups/new';
    case 'bill':
      return '/transactions/invoice-outward/new';
    case 'view':
      return `/transactions/invoices/${first_bill}`;
  }
}

/** What the first step still lacks once the books are set up; empty where that is no question. */
export function missingDetails({ books, missing }: OnboardingStatus, key: FirstStepKey): string {
  // Before the books exist nothing is reported, so the panel shows the step's ordinary note
  // instead of a list of gaps.
  if (key !== 'details' || !books || missing.length === 0) return '';
  return `Still to fill in: ${missing.map(companyFieldName).join(', ')}.`;
}
