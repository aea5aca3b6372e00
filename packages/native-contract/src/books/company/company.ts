import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';
import { COMPANY_PARTICULARS } from './company-particulars';

const text = z.string().check(z.maxLength(1000, 'at most 1000 characters'));

/** Takes the changed ones only. The company's name and GSTIN identify the books, so they aren't among them. */
export const changeCompanyParticulars = endpoint('PUT', '/api/zarvo/company-particulars', {
  body: z.partialRecord(
    z.enum(COMPANY_PARTICULARS),
    text,
    'The company name and GSTIN identify these books and cannot be changed here.',
  ),
}).answers();

export interface CompanyInfoEntry {
  key: string;
  value: string;
}

/** All that the books know of the company, for pages that show a backup. */
export const readCompanyInfo = endpoint('GET', '/api/zarvo/company-info').answers<{
  items: CompanyInfoEntry[];
}>();
