import * as z from 'zod/mini';
import { anyGstin } from '../../any-gstin';
import { endpoint } from '../../endpoint';
import { longText } from '../text-up-to';
import { COMPANY_PARTICULARS } from './company-particulars';

/** Takes the changed ones only. The company's name and GSTIN identify the books, so they aren't among them. */
export const changeCompanyParticulars = endpoint('PUT', '/api/zarvo/company-particulars', {
  body: z.partialRecord(
    z.enum(COMPANY_PARTICULARS),
    longText,
    'The company name and GSTIN identify these books and cannot be changed here.',
  ),
}).answers();

/** For one that can't exist; the control service keeps it for all years. */
export const correctCompanyGstin = endpoint('PUT', '/api/zarvo/company-gstin', {
  body: z.object({ gstin: anyGstin }),
}).answers();

/** Has the GSTIN corrected in these books that was corrected in another year. */
export const followCompanyGstin = endpoint('POST', '/api/zarvo/company-gstin/follow').answers();

export interface CompanyInfoEntry {
  key: string;
  value: string;
}

/** All that the books know of the company, for pages that show a backup. */
export const readCompanyInfo = endpoint('GET', '/api/zarvo/company-info').answers<{
  items: CompanyInfoEntry[];
}>();
