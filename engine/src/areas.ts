import * as accountGroups from './account-groups/routes';
import * as accounts from './accounts/routes';
import * as adminLock from './admin-lock/routes';
import type { Area } from './area';
import * as billReads from './bill-reads/routes';
import * as bills from './bills/routes';
import * as charges from './charges/routes';
import * as company from './company/routes';
import * as documentBooks from './document-books/routes';
import * as documents from './documents/routes';
import * as eInvoice from './e-invoice/routes';
import * as entryDrafts from './entry-drafts/routes';
import * as footerMessages from './footer-messages/routes';
import * as goodsMovements from './goods-movements/routes';
import * as issuedCheques from './issued-cheques/routes';
import * as itemNames from './item-names/routes';
import * as items from './items/routes';
import * as linkedCompanies from './linked-companies/routes';
import * as nextYear from './next-year/routes';
import * as notes from './notes/routes';
import * as onboarding from './onboarding/routes';
import * as openingStock from './opening-stock/routes';
import * as packings from './packings/routes';
import * as places from './places/routes';
import * as printSettings from './print-settings/routes';
import * as printViews from './print-views/routes';
import * as quickBill from './quick-bill/routes';
import * as records from './records/routes';
import * as analyticalReports from './reports/analytics/routes';
import * as financialReports from './reports/financial/routes';
import * as goodsReports from './reports/goods/routes';
import * as gstReports from './reports/gst/routes';
import * as interestReports from './reports/interest/routes';
import * as ledgerReports from './reports/ledgers/routes';
import * as lineReports from './reports/lines/routes';
import * as moneyReports from './reports/money/routes';
import * as outstandingReports from './reports/outstanding/routes';
import * as stockReports from './reports/stock/routes';
import * as requestLog from './request-log/routes';
import * as stockAdjustments from './stock-adjustments/routes';
import * as stockGroups from './stock-groups/routes';
import * as stockPools from './stock-pools/routes';
import * as vouchers from './vouchers/routes';

/** Everything that the books answer; a new area adds its line here. */
export const AREAS: Area[] = [
  accountGroups,
  accounts,
  adminLock,
  analyticalReports,
  billReads,
  bills,
  charges,
  company,
  documentBooks,
  documents,
  eInvoice,
  entryDrafts,
  financialReports,
  footerMessages,
  goodsMovements,
  gstReports,
  interestReports,
  issuedCheques,
  goodsReports,
  itemNames,
  items,
  ledgerReports,
  moneyReports,
  lineReports,
  linkedCompanies,
  nextYear,
  notes,
  onboarding,
  openingStock,
  outstandingReports,
  packings,
  places,
  printSettings,
  printViews,
  quickBill,
  records,
  requestLog,
  stockAdjustments,
  stockGroups,
  stockPools,
  stockReports,
  vouchers,
];
