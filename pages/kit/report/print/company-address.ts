/*
 * Joins the filled-in address fields with commas; blank ones leave no separator, and no company
 * gives an empty text.
 */
import type { CompanyInfo } from '~/runtime/company/company-info';

export function companyAddress(company: CompanyInfo | undefined): string {
  const text = (key: string) => company?.map.get(key)?.trim() ?? '';
  const place = [text('place'), text('pincode')].filter(Boolean).join(' - ');
  return [text('address_1'), text('address_2'), place].filter(Boolean).join(', ');
}
