/*
 * Ties the company endpoints to the code behind them: particulars, GSTIN and reference options.
 * Simple writes change the books directly through the `change` in their context. The two GSTIN
 * routes are errands: they may have to wait for the control service first, and so return a
 * function that makes the change afterwards.
 */
import {
  type CompanyInfoEntry,
  changeCompanyParticulars,
  correctCompanyGstin,
  followCompanyGstin,
  readCompanyInfo,
} from '@zarvo/native-contract/books/company/company';
import {
  createReferenceOption,
  listReferenceOptions,
  updateReferenceOption,
} from '@zarvo/native-contract/books/company/reference-options';
import { rows } from '@zarvo/service/database';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { errandRoute, type WriteRoute, writeRoute } from '../writing/write-route';
import { correctGstin, followGstin } from './company-gstin';
import { checkParticulars } from './particulars';
import { pageOfOptions } from './reference-options';

export const reads: Route<ReadContext>[] = [
  route(readCompanyInfo, ({ context }) => ({
    items: rows<CompanyInfoEntry>(context.database, 'SELECT key, value FROM company_info'),
  })),
  route(listReferenceOptions, ({ query, context }) => ({ data: pageOfOptions(context.database, query) })),
];

/**
 * Particulars and the correction of the GSTIN ask for the PIN; following a correction and editing
 * reference options don't.
 */
export const writes: WriteRoute[] = [
  writeRoute(
    'changeCompanyParticulars',
    changeCompanyParticulars,
    { asksPin: true },
    ({ body, context: { change, database } }) => {
      // Checks all fields before the first one is written, so one bad field keeps the good ones
      // out too. Only the keys in the body are written, and other particulars keep their values.
      checkParticulars(database, body);
      for (const [key, value] of Object.entries(body))
        change.put('company_info', key, { value: value.trim() });
    },
  ),
  errandRoute('correctCompanyGstin', correctCompanyGstin, { asksPin: true }, ({ body, context }) =>
    correctGstin(context, body.gstin),
  ),
  errandRoute(null, followCompanyGstin, { asksPin: false }, ({ context }) => followGstin(context)),
  writeRoute(
    'createReferenceOption',
    createReferenceOption,
    { asksPin: false },
    ({ body, context: { change } }) => ({
      data: change.insert('reference_options', body),
    }),
  ),
  writeRoute(
    'updateReferenceOption',
    updateReferenceOption,
    { asksPin: false },
    ({ parameters, body, context: { change } }) => change.update('reference_options', parameters.id, body),
  ),
];
