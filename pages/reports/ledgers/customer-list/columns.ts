import { licenceFieldLabels } from '@zarvo/values/licences';
import { type ColumnTable, type Filled, serialColumn, textColumn } from '~/kit/report/list-columns';
import type { ReportLine } from '~/kit/report/report-view';
import type { customerListColumns } from './route';

/** The columns of the list. Those that no name fills are left out: they would say nothing. */
export function customerColumns(
  filled: ReadonlyMap<string, Filled>,
): ColumnTable<ReportLine, (typeof customerListColumns)[number] | 'serial' | 'name'> {
  const text = (key: string, title: string, width: string) =>
    textColumn(title, width, { filled: filled.get(key), phone: 'late', paper: { kind: 'code' } });
  return {
    serial: serialColumn(),
    name: {
      title: 'Name',
      width: 'minmax(16rem, 1fr)',
      fill: true,
      text: line => line.name,
      paper: { minEm: 12, maxEm: 24 },
    },
    place: text('place', 'City', '9rem'),
    mobile: text('mobile', 'Mobile', '7.5rem'),
    other_phone: text('other_phone', 'Other phone', '7.5rem'),
    contact: text('contact', 'Contact person', '10rem'),
    pl: text('pl', licenceFieldLabels.pesticide_license_number, '9rem'),
    agl: text('agl', licenceFieldLabels.fertilizer_retail_license_number, '10.5rem'),
    aglw: text('aglw', licenceFieldLabels.fertilizer_wholesale_license_number, '12rem'),
    sl: text('sl', licenceFieldLabels.seed_license_number, '9rem'),
    ifms: text('ifms', licenceFieldLabels.ifms_id, '7rem'),
    gstin: text('gstin', 'GSTIN', '10.5rem'),
    aadhaar: text('aadhaar', 'Aadhaar', '8.5rem'),
  };
}
