import { createHash } from 'node:crypto';
import { createServer } from 'node:http';
import { fileURLToPath } from 'node:url';

// Answers like the government's e-invoice portal, for tests and for trying things out. Nothing starts it by itself.
// To try it: `node scripts/stand-in-portal.mjs 8095`, then put what it prints into `gst-portal.json` in the data folder
// of the control service. Its numbers are 1, 2, 3, its IRNs begin with zeros, and its codes are signed by nobody.

const HOUR_MS = 3_600_000;
const CLIENT = { 'client-id': 'stand-in', 'client-secret': 'stand-in secret' };
const LOGIN = { user: 'shop', password: 'shop password' };

/**
 * @typedef {Record<string, any>} Json
 * @typedef {{ document: Json, result: Json, made: number, ewayBill: EwayBill | null }} Filed
 * @typedef {{ EwbNo: number, EwbDt: string, EwbValidTill: string, VehNo: string, made: number, cancelled: boolean }} EwayBill
 * @typedef {{ method: string, path: string, query: URLSearchParams, body: Json }} Asked
 */

/** A refusal as the portal words it: its code, then a sentence. */
class Refused extends Error {
  /** @param {string} message @param {unknown} [result] */
  constructor(message, result = null) {
    super(message);
    this.result = result;
  }
}

export class StandInPortal {
  /** @type {Map<string, Filed>} */
  #filed = new Map();
  /** E-way bills of documents without an e-invoice, by number of the document. @type {Map<string, EwayBill>} */
  #ewayBills = new Map();
  #last = 0;

  /** Every question that came, in order. @type {string[]} */
  asked = [];
  /** Why the goods can't travel. While this is set, an e-invoice is made without its e-way bill. */
  ewayProblem = '';

  /** @param {() => number} now */
  constructor(now = Date.now) {
    this.now = now;
  }

  /** What counts there now: each e-invoice and each e-way bill that isn't cancelled, by number of its document. */
  get active() {
    const filed = [...this.#filed.values()];
    const isActive = (/** @type {EwayBill | null} */ bill) => bill !== null && !bill.cancelled;
    return {
      einvoices: filed.filter(({ result }) => result.Status === 'ACT'),
      ewayBills: [
        ...filed.map(({ document, ewayBill }) => ({ number: document.DocDtls.No, ewayBill })),
        ...[...this.#ewayBills].map(([number, ewayBill]) => ({ number, ewayBill })),
      ].filter(({ ewayBill }) => isActive(ewayBill)),
    };
  }

  /** How many e-invoices the portal has. */
  get made() {
    return this.#filed.size;
  }

  /** @param {Asked} asked @returns {Json} */
  answer(asked) {
    this.asked.push(`${asked.method} ${asked.path}`);
    try {
      const { result, info = null } = this.#carryOut(asked);
      return { success: true, message: 'Done', result, info };
    } catch (error) {
      if (!(error instanceof Refused)) throw error;
      return { success: false, message: error.message, result: error.result, info: null };
    }
  }

  /** @param {Asked} asked @returns {{ result: unknown, info?: unknown }} */
  #carryOut({ method, path, query, body }) {
    switch (`${method} ${path}`) {
      case 'POST invoice':
        return this.#makeEinvoice(body);
      case 'GET invoice/irnbydocdetails': {
        const [type, number, date] = ['doctype', 'docnum', 'docdate'].map(name => query.get(name));
        const filed = [...this.#filed.values()].find(
          ({ document: { DocDtls } }) => DocDtls.Typ === type && DocDtls.No === number && DocDtls.Dt === date,
        );
        return { result: this.#details(filed, '2154: IRN details are not found') };
      }
      case 'GET invoice/irn':
        return {
          result: this.#details(
            this.#filed.get(query.get('irn') ?? ''),
            '2283: IRN details cannot be provided',
          ),
        };
      case 'POST invoice/cancel':
        return { result: this.#cancelEinvoice(body) };
      case 'POST ewaybill': {
        const filed = this.#filed.get(body.Irn);
        if (!filed) throw new Refused('4001: Requested IRN data is not available');
        if (filed.ewayBill && !filed.ewayBill.cancelled)
          throw new Refused('604: E-way bill is already generated');
        filed.ewayBill = this.#makeEwayBill(body);
        return { result: eway(filed.ewayBill), info: this.#distance(body) };
      }
      case 'GET ewaybill/irn': {
        const bill = this.#filed.get(query.get('irn') ?? '')?.ewayBill;
        if (!bill) throw new Refused('4043: This IRN has no e-way bill');
        return { result: { ...eway(bill), Status: bill.cancelled ? 'CNL' : 'ACT' } };
      }
      case 'GET ewayapi/GetEwayBillGeneratedByConsigner': {
        const bill = this.#ewayBills.get(query.get('docNo') ?? '');
        if (!bill || bill.cancelled) throw new Refused('325: Could not find an active e-way bill');
        return { result: oldEway(bill) };
      }
      case 'POST ewayapi':
        return query.get('action') === 'CANEWB' ? this.#cancelEwayBill(body) : this.#makeOldEwayBill(body);
      case 'GET GetTransporterDetails':
        if (!/^\d{2}/.test(query.get('trn_no') ?? '')) throw new Refused('325: Could not retrieve data');
        return {
          result: { transin: query.get('trn_no'), tradeName: 'VINDHYA ROADLINES', legalName: 'P Ramesh' },
        };
      default:
        throw new Refused(`0404: ${method} ${path} is no call of the portal`);
    }
  }

  /** @param {Json} document */
  #makeEinvoice(document) {
    checkDocument(document);
    const { SellerDtls, DocDtls, EwbDtls } = document;
    const irn = irnOf(SellerDtls.Gstin, DocDtls);
    const known = this.#filed.get(irn);
    if (known) {
      const { Irn, AckNo, AckDt } = known.result;
      throw new Refused('2150: Duplicate IRN', [{ InfCd: 'DUPIRN', Desc: { Irn, AckNo, AckDt } }]);
    }
    const AckDt = indianTime(this.now());
    const result = {
      Irn: irn,
      AckNo: this.#nextNumber(),
      AckDt,
      SignedInvoice: 'a signed copy of the whole document',
      SignedQRCode: signedCode(document, irn, AckDt),
      Status: 'ACT',
    };
    /** @type {Filed} */
    const filed = { document, result, made: this.now(), ewayBill: null };
    this.#filed.set(irn, filed);
    if (!EwbDtls) return { result };
    if (this.ewayProblem) return { result, info: [{ InfCd: 'EWBERR', Desc: this.ewayProblem }] };
    filed.ewayBill = this.#makeEwayBill(EwbDtls);
    return { result: { ...result, ...eway(filed.ewayBill) }, info: this.#distance(EwbDtls) };
  }

  /** @param {Filed | undefined} filed @param {string} refusal */
  #details(filed, refusal) {
    if (!filed || this.now() > filed.made + 48 * HOUR_MS) throw new Refused(refusal);
    return { ...filed.result, ...(filed.ewayBill && !filed.ewayBill.cancelled && eway(filed.ewayBill)) };
  }

  /** @param {Json} body */
  #cancelEinvoice({ Irn, CnlRsn, CnlRem }) {
    const filed = this.#filed.get(Irn);
    if (!filed) throw new Refused('2148: Requested IRN data is not available');
    if (!['1', '2', '3', '4'].includes(CnlRsn) || !CnlRem) throw new Refused('2156: Invalid reason (CnlRsn)');
    if (filed.result.Status === 'CNL') throw new Refused('9999: Invoice is already cancelled');
    if (filed.ewayBill && !filed.ewayBill.cancelled)
      throw new Refused('4002: EwayBill is already generated for this IRN');
    if (this.now() > filed.made + 24 * HOUR_MS)
      throw new Refused('2270: The allowed cancellation time limit is crossed');
    filed.result.Status = 'CNL';
    return { Irn, CancelDate: indianTime(this.now()) };
  }

  /** @param {Json} details @returns {EwayBill} */
  #makeEwayBill({ VehNo, TransId, Distance }) {
    if (!VehNo && !TransId) throw new Refused('4013: Transporter id or vehicle number (VehNo) is needed');
    const made = this.now();
    const days = Math.max(1, Math.ceil((Number(Distance) || WORKED_OUT_KM) / 200));
    const valid = indianTime(made + days * 24 * HOUR_MS);
    return {
      EwbNo: this.#nextNumber(),
      EwbDt: indianTime(made),
      EwbValidTill: valid,
      VehNo,
      made,
      cancelled: false,
    };
  }

  /** @param {Json} body */
  #makeOldEwayBill(body) {
    if (body.fromPincode === body.toPincode && !body.transDistance)
      throw new Refused('702: The distance between the given pincodes (transDistance) must be given');
    if (this.#ewayBills.get(body.docNo)?.cancelled === false)
      throw new Refused('604: E-way bill is already generated for this document');
    const bill = this.#makeEwayBill({
      VehNo: body.vehicleNo,
      TransId: body.transporterId,
      Distance: body.transDistance,
    });
    this.#ewayBills.set(body.docNo, bill);
    return { result: oldEway(bill) };
  }

  /** @param {Json} body */
  #cancelEwayBill({ ewbNo, cancelRsnCode }) {
    const all = [...this.#filed.values()].map(({ ewayBill }) => ewayBill).concat(...this.#ewayBills.values());
    const bill = all.find(each => each?.EwbNo === ewbNo);
    if (!bill) throw new Refused('325: Could not find this e-way bill (ewbNo)');
    if (![1, 2, 3, 4].includes(cancelRsnCode)) throw new Refused('210: Invalid reason (cancelRsnCode)');
    if (bill.cancelled) throw new Refused('312: This e-way bill is already cancelled');
    if (this.now() > bill.made + 24 * HOUR_MS)
      throw new Refused('315: The time limit for cancelling this e-way bill has passed');
    bill.cancelled = true;
    return { result: { ewayBillNo: ewbNo, cancelDate: twelveHours(indianTime(this.now())) } };
  }

  /** @param {Json} details */
  #distance({ Distance }) {
    return Distance ? null : [{ InfCd: 'EWBPPD', Desc: `Pin-Pin calc distance: ${WORKED_OUT_KM}KM` }];
  }

  /**
   * The next number. It has twelve digits, as the real ones have, but is too small to be one once it is written with
   * its zeros.
   */
  #nextNumber() {
    this.#last += 1;
    return this.#last;
  }
}

const WORKED_OUT_KM = 245;

/** @param {EwayBill} bill */
function eway({ EwbNo, EwbDt, EwbValidTill }) {
  return { EwbNo, EwbDt, EwbValidTill };
}

/** @param {EwayBill} bill */
function oldEway({ EwbNo, EwbDt, EwbValidTill }) {
  return { ewayBillNo: EwbNo, ewayBillDate: twelveHours(EwbDt), validUpto: twelveHours(EwbValidTill) };
}

/** The first digits of the pincodes of some states. @type {Record<string, RegExp>} */
const PINCODES = { 36: /^50/, 37: /^5[1-3]/ };

/** @param {Json} document */
function checkDocument({ DocDtls, SellerDtls, BuyerDtls, ItemList, ValDtls }) {
  /** @type {string[]} */
  const wrong = [];
  /** @param {boolean} isRight @param {string} refusal */
  const expect = (isRight, refusal) => isRight || wrong.push(refusal);
  expect(/^[A-Z1-9][A-Z\d/-]{0,15}$/.test(DocDtls.No), '2163: The document number (DocDtls.No) is not valid');
  expect(/^\d{2}\/\d{2}\/\d{4}$/.test(DocDtls.Dt), '2164: The document date (DocDtls.Dt) is not valid');
  for (const [name, party] of Object.entries({ SellerDtls, BuyerDtls })) {
    expect(/^\d{2}[A-Z\d]{13}$/.test(party.Gstin), `3028: The GSTIN (${name}.Gstin) is not valid`);
    expect(party.Gstin.startsWith(party.Stcd), `3028: The state (${name}.Stcd) is not that of the GSTIN`);
    expect(Number.isInteger(party.Pin) && party.Pin > 99_999, `3039: The pincode (${name}.Pin) is not valid`);
    expect(
      PINCODES[party.Stcd]?.test(party.Pin) ?? true,
      `3039: Pincode-${party.Pin} (${name}.Pin) does not belong to the state-${party.Stcd}`,
    );
    for (const field of ['LglNm', 'Loc'])
      expect(party[field]?.length >= 3, `5002: ${name}.${field} has less than 3 characters`);
  }
  const near = (/** @type {number} */ a, /** @type {number} */ b) => Math.abs(a - b) <= 1;
  for (const [index, item] of ItemList.entries()) {
    const place = `ItemList.${index + 1}`;
    expect(/^(\d{4}|\d{6}|\d{8})$/.test(item.HsnCd), `2176: Invalid HSN code (${place}.HsnCd)`);
    expect(near(item.TotAmt, item.Qty * item.UnitPrice), `2183: Invalid amount (${place}.TotAmt)`);
    expect(near(item.AssAmt, item.TotAmt - (item.Discount ?? 0)), `2184: Invalid value (${place}.AssAmt)`);
    const taxes = (item.CgstAmt ?? 0) + (item.SgstAmt ?? 0) + (item.IgstAmt ?? 0);
    expect(item.CgstAmt === item.SgstAmt, '2227: SGST and CGST amounts should be equal');
    expect(near(taxes, (item.AssAmt * item.GstRt) / 100), `2235: Invalid tax (${place}.GstRt)`);
    expect(near(item.TotItemVal, item.AssAmt + taxes), `2189: Invalid total (${place}.TotItemVal)`);
  }
  const { AssVal, CgstVal = 0, SgstVal = 0, IgstVal = 0, OthChrg = 0, Discount = 0, RndOffAmt = 0 } = ValDtls;
  const sum = AssVal + CgstVal + SgstVal + IgstVal + OthChrg - Discount + RndOffAmt;
  expect(near(ValDtls.TotInvVal, sum), '2189: Invalid total (ValDtls.TotInvVal)');
  if (wrong.length) throw new Refused(wrong.join(', '));
}

/** @param {string} gstin @param {Json} document */
function irnOf(gstin, { Typ, No, Dt }) {
  const [, month, year] = Dt.split('/').map(Number);
  const start = month < 4 ? year - 1 : year;
  const text = `${gstin}${start}-${String(start + 1).slice(2)}${Typ}${No}`;
  return `${'0'.repeat(16)}${createHash('sha256').update(text).digest('hex').slice(16)}`;
}

/**
 * Makes a code as long as the real one, whose signature is none.
 * @param {Json} document @param {string} irn @param {string} time
 */
function signedCode({ SellerDtls, BuyerDtls, DocDtls, ValDtls, ItemList }, irn, time) {
  const data = {
    SellerGstin: SellerDtls.Gstin,
    BuyerGstin: BuyerDtls.Gstin,
    DocNo: DocDtls.No,
    DocTyp: DocDtls.Typ,
    DocDt: DocDtls.Dt,
    TotInvVal: ValDtls.TotInvVal,
    ItemCnt: ItemList.length,
    MainHsnCode: ItemList[0].HsnCd,
    Irn: irn,
    IrnDt: time,
  };
  const encode = (/** @type {Json} */ part) => Buffer.from(JSON.stringify(part)).toString('base64url');
  const body = `${encode({ alg: 'RS256', typ: 'JWT' })}.${encode({ iss: 'STAND-IN', data: JSON.stringify(data) })}`;
  const digest = createHash('sha512').update(body).digest();
  return `${body}.${Buffer.concat([digest, digest, digest, digest]).toString('base64url')}`;
}

/** A time such as "2026-08-14 19:29:00", whatever zone this computer is in. @param {number} time */
function indianTime(time) {
  return new Date(time + 5.5 * HOUR_MS).toISOString().slice(0, 19).replace('T', ' ');
}

/** The same time in its older form: "14/08/2026 07:29:00 PM". @param {string} time */
function twelveHours(time) {
  const [, year, month, day, hours = '', rest] = /^(\d+)-(\d+)-(\d+) (\d+)(.*)$/.exec(time) ?? [];
  const hour = String(Number(hours) % 12 || 12).padStart(2, '0');
  return `${day}/${month}/${year} ${hour}${rest} ${Number(hours) < 12 ? 'AM' : 'PM'}`;
}

/**
 * Serves a portal over HTTP; `settings` is what the control service needs to know of it for these companies.
 * @param {StandInPortal} portal @param {string[]} gstins
 */
export async function serveStandIn(portal, gstins, port = 0) {
  const network = {
    /** While this is true, the next question is carried out and never answered. */
    losesNext: false,
    /** What the next question gets in place of the portal's answer: a status with its content. */
    answersNext: /** @type {[status: number, content: object] | null} */ (null),
  };
  const server = createServer(async (request, response) => {
    /** @type {Buffer[]} */
    const chunks = [];
    for await (const chunk of request) chunks.push(chunk);
    const text = Buffer.concat(chunks).toString();
    const { pathname, searchParams } = new URL(request.url ?? '', 'http://portal');
    if (network.answersNext) {
      const [status, content] = network.answersNext;
      network.answersNext = null;
      response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(content));
      return;
    }
    const user = request.headers[pathname.startsWith('/ewayapi') ? 'username' : 'user_name'];
    const expected = { ...CLIENT, password: LOGIN.password };
    const isKnown =
      Object.entries(expected).every(([name, value]) => request.headers[name] === value) &&
      user === LOGIN.user &&
      gstins.includes(String(request.headers.gstin)) &&
      request.headers.requestid;
    const answer = isKnown
      ? portal.answer({
          method: request.method ?? '',
          path: pathname.slice(1),
          query: searchParams,
          body: text ? JSON.parse(text) : {},
        })
      : { success: false, message: '1005: Invalid user or client', result: null, info: null };
    if (network.losesNext) {
      network.losesNext = false;
      request.socket.destroy();
      return;
    }
    response.writeHead(200, { 'content-type': 'application/json' }).end(JSON.stringify(answer));
  });
  await new Promise(resolve => server.listen(port, '127.0.0.1', () => resolve(null)));
  const bound = server.address();
  return {
    network,
    settings: {
      address: `http://127.0.0.1:${typeof bound === 'object' ? bound?.port : port}`,
      headers: CLIENT,
      companies: Object.fromEntries(gstins.map(gstin => [gstin, LOGIN])),
    },
    close: () => new Promise(resolve => server.close(resolve)),
  };
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const [port = '8095', gstin = '37ABCDE1234F1Z5'] = process.argv.slice(2);
  const { settings } = await serveStandIn(new StandInPortal(), [gstin], Number(port));
  console.log(JSON.stringify(settings, null, 2));
}
