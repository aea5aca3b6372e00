/*
 * Describes a GSTR-1 file as a strict schema that tests can parse a produced file with. Small
 * checks for amounts, days and numbers are combined into rows, the rows into tables, and the
 * tables into the exported schema, where each table may be left out. Besides the layout it checks
 * sums: a row built from `taxed` must bear the tax that its rate gives.
 */
import { mulDivAmount } from '@zarvo/bill-model/amounts';
import * as z from 'zod/mini';

/**
 * Rounding to millionths first absorbs floating-point noise: 0.1 + 0.2 becomes 300000, and 30 is
 * whole. A real third decimal still fails, as 12.345 ends at 1234.5.
 */
const amount = z
  .number()
  .check(z.refine(value => Number.isInteger(Math.round(value * 1e6) / 1e4), 'two decimals'));
/**
 * A plain `amount` may be negative; the value of a whole bill or note may not.
 */
const above = z.union([z.literal(0), amount.check(z.gte(0))]);
const day = z.string().check(z.regex(/^\d{2}-\d{2}-\d{4}$/));
const state = z.string().check(z.regex(/^\d{2}$/));
const number = z.string().check(z.regex(/^[A-Za-z0-9/-]{1,16}$/));
const inside = { camt: amount, samt: amount };
const taxed = { rt: z.number(), txval: amount, csamt: z.literal(0) };
const taxOn = (taxable: number, rate: number) => mulDivAmount(taxable, rate, 100);
/**
 * Compares exactly, so the file must round as `mulDivAmount` does. At 18% on 1000, `iamt` must be
 * 180, or else `camt` 90, from half the rate.
 */
const isTaxed = ({ txval, rt, ...taxes }: { txval: number; rt: number; iamt?: number; camt?: number }) =>
  taxes.iamt === undefined ? taxes.camt === taxOn(txval, rt / 2) : taxes.iamt === taxOn(txval, rt);
/**
 * Both shapes are strict, so a row has either `iamt` or the pair `camt` and `samt`, never a mix;
 * `isTaxed` tells them apart by whether `iamt` is there.
 */
const tax = z
  .union([z.strictObject({ ...taxed, iamt: amount }), z.strictObject({ ...taxed, ...inside })])
  .check(z.refine(isTaxed, 'the tax is the taxable value × the rate'));
const itms = z.array(z.strictObject({ num: z.number(), itm_det: tax }));
const regular = { rchrg: z.literal('N'), inv_typ: z.literal('R') };
const bill = { inum: number, idt: day, val: above, itms };
const note = { ntty: z.enum(['C', 'D']), nt_num: number, nt_dt: day, pos: state, val: above, itms };
const supply = { sply_ty: z.enum(['INTRA', 'INTER']), typ: z.literal('OE'), pos: state };
/**
 * Unlike the rows built from `taxed`, this one has the three taxes side by side. Its code has 4, 6
 * or 8 digits.
 */
const hsnRow = z.strictObject({
  ...{ num: z.number(), hsn_sc: z.string().check(z.regex(/^(\d{4}|\d{6}|\d{8})$/)) },
  ...{
    desc: z.string().check(z.maxLength(30)),
    user_desc: z.string(),
    uqc: z.enum(['NOS', 'NA']),
    qty: amount,
  },
  ...{ rt: z.number(), txval: amount, iamt: amount, camt: amount, samt: amount, csamt: z.literal(0) },
});
const range = { num: z.number(), from: number, to: number };
const counts = { totnum: z.number(), cancel: z.number(), net_issue: z.number() };

const tables = z.strictObject({
  b2b: z.array(
    z.strictObject({ ctin: z.string(), inv: z.array(z.strictObject({ ...bill, ...regular, pos: state })) }),
  ),
  b2cl: z.array(z.strictObject({ pos: state, inv: z.array(z.strictObject(bill)) })),
  b2cs: z.array(
    z
      .union([
        z.strictObject({ ...supply, ...taxed, iamt: amount }),
        z.strictObject({ ...supply, ...taxed, ...inside }),
      ])
      .check(z.refine(isTaxed)),
  ),
  cdnr: z.array(z.strictObject({ ctin: z.string(), nt: z.array(z.strictObject({ ...note, ...regular })) })),
  cdnur: z.array(z.strictObject({ ...note, typ: z.literal('B2CL') })),
  nil: z.strictObject({
    inv: z.array(
      z.strictObject({
        sply_ty: z.enum(['INTRB2B', 'INTRB2C', 'INTRAB2B', 'INTRAB2C']),
        ...{ expt_amt: amount, nil_amt: z.literal(0), ngsup_amt: z.literal(0) },
      }),
    ),
  }),
  hsn: z.partial(z.strictObject({ hsn_b2b: z.array(hsnRow), hsn_b2c: z.array(hsnRow) })),
  doc_issue: z.strictObject({
    doc_det: z.array(
      z.strictObject({ doc_num: z.number(), docs: z.array(z.strictObject({ ...range, ...counts })) }),
    ),
  }),
});

/** The GST portal's layout of GSTR-1; it refuses a member that it doesn't know, and takes no empty table. */
export const portalFile = z.extend(z.partial(tables), {
  gstin: z.string().check(z.length(15)),
  fp: z.string().check(z.regex(/^\d{6}$/)),
  version: z.string(),
  hash: z.literal('hash'),
});
