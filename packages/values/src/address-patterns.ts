import { GSTIN_PATTERN } from './gstin';
import { STATES } from './states';

/** What these fields of an address hold if they hold anything; the title says so to the user. */
export const ADDRESS_PATTERNS = {
  pincode: { pattern: /^\d{6}$/, title: 'Enter a 6-digit pincode' },
  state_code: {
    pattern: new RegExp(`^(${Object.keys(STATES).join('|')})$`),
    title: 'Enter a 2-digit state code that a state has, such as 37',
  },
  phone: { pattern: /^\d{10}$/, title: 'Enter a 10-digit phone number' },
  gstin: { pattern: GSTIN_PATTERN, title: 'Enter a valid 15-character GSTIN' },
  pan: { pattern: /^[A-Z]{5}\d{4}[A-Z]$/, title: 'Enter a valid 10-character PAN' },
  aadhaar: { pattern: /^\d{12}$/, title: 'Enter a 12-digit Aadhaar number' },
} as const;
