/*
 * Lays out the customer list: a serial number, the name, and the details that may stand beside it.
 * The detail keys come from the route's list and match the keys of the text record that the model
 * fills for each account, so the three have to change together.
 */
import { licenceFieldLabels } from '@zarvo/values/licences';
import { type ColumnTable, serialColumn, textColumn } from '~/kit/report/list-columns';
import type { ReportLine } from '~/kit/report/report-view';
import type { customerListColumns } from './route';

const text = (title: string, width: string) =>
  textColumn(title, width, { phone: 'late', paper: { kind: 'code' } });

export const customerTable: ColumnTable<
  ReportLine,
  (typeof customerListColumns)[number] | 'serial' | 'name'
> = {
  serial: serialColumn(),
  name: {
    title: 'Name',
    width: 'minmax(16rem, 1fr)',
    fill: true,
    // The name needs a reader of its own because it is a field of the line, outside the text
    // record.
    text: line => line.name,
    paper: { minEm: 12, maxEm: 24 },
  },
  place: text('City', '9rem'),
  mobile: text('Mobile', '7.5rem'),
  other_phone: text('Other phone', '7.5rem'),
  contact: text('Contact person', '10rem'),
  pl: text(licenceFieldLabels.pesticide_license_number, '9rem'),
  agl: text(licenceFieldLabels.fertilizer_retail_license_number, '10.5rem'),
  aglw: text(licenceFieldLabels.fertilizer_wholesale_license_number, '12rem'),
  sl: text(licenceFieldLabels.seed_license_number, '9rem'),
  ifms: text(licenceFieldLabels.ifms_id, '7rem'),
  gstin: text('GSTIN', '10.5rem'),
  aadhaar: text('Aadhaar', '8.5rem'),
};
