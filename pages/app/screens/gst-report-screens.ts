import { screenToCome } from './screen';

export const gstReportScreens = [
  screenToCome('/reports/gst-reports/gstr-1/'),
  screenToCome('/reports/gst-reports/gstr-2'),
  screenToCome('/reports/gst-reports/gstr-3b/'),
  screenToCome('/reports/gst-reports/gstr-3b/details'),
  screenToCome('/reports/gst-reports/hsn-stock'),
  screenToCome('/reports/gst-reports/sales-purchase-details'),
  screenToCome('/reports/gst-reports/tds-tcs'),
] as const;
