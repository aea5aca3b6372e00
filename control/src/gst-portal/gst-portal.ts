import {
  NO_PORTAL_LOGIN,
  PORTAL_CALLS,
  PORTAL_PATIENCE_MS,
  type PortalAnswer,
  type PortalCall,
  type PortalQuestion,
} from '@zarvo/native-contract/control/gst-portal';
import { withQuery } from '@zarvo/native-contract/request-address';
import { requestJson } from '@zarvo/service/http-client';
import { Refusal } from '@zarvo/service/refusal';
import { RequestFailure } from '@zarvo/service/request-failure';
import { readTextIfThere } from '@zarvo/service/safe-file';
import { isOwnAddress } from '@zarvo/values/own-address';
import { readJson } from '@zarvo/values/read-json';
import { isRecord } from '@zarvo/values/record';
import * as z from 'zod/mini';
import type { Control } from '../control';
import { newId } from '../secrets';
import { readStore } from '../stores';
import { forgetLogin, keepLogin, type LoginKeeper, readKeptLogin } from './kept-logins';
import { ownsLogin, settleLogins } from './portal-logins';

// Shops reach the government's portal through a provider of their choice. How, and as whom, stands in a file that
// only this service reads: engines and pages never learn of it.

const NOT_SET_UP = 'The e-invoice portal is not set up.';
const NOT_BY_GSTIN =
  'The GSTIN alone gives this company no login at the e-invoice portal. Whoever set up Zarvo names the company in gst-portal.json by its id.';

const texts = z.record(z.string(), z.string().check(z.minLength(1)));

const portalUser = z.object({
  user: z.string().check(z.minLength(1)),
  password: z.string().check(z.minLength(1)),
});
type PortalUser = z.infer<typeof portalUser>;

const portalSettings = z.object({
  address: z.url({ protocol: /^https?$/ }).check(z.refine(isSafe, 'not https')),
  /** Headers by which the provider knows its client. */
  headers: z._default(texts, {}),
  /** The portal's users by the id or the GSTIN of their company. */
  companies: z.record(z.string(), portalUser),
  /** The provider's own paths and names of headers, where they differ from the portal's. */
  paths: z._default(texts, {}),
  header_names: z._default(texts, {}),
});
type PortalSettings = z.infer<typeof portalSettings>;

/** What it takes to ask the portal as one company. */
type Login = Omit<PortalSettings, 'companies'> & PortalUser;

/** The portal's sign-in of a provider runs out from time to time; the next request begins another. */
const SIGNED_OUT = /^1005\b/;

/** Asks the portal as the company that this device belongs to. */
export async function askPortal(
  control: Control,
  device: LoginKeeper,
  call: string,
  question: PortalQuestion,
): Promise<PortalAnswer> {
  if (!isPortalCall(call)) throw new Refusal(404, 'The portal is not asked for this.');
  const { gstin } = readStore(control, device.store);
  const login = await findLogin(control, device, gstin);
  const answer = await send(login, gstin, call, question);
  return SIGNED_OUT.test(answer.message) ? send(login, gstin, call, question) : answer;
}

async function send(
  login: Login,
  gstin: string,
  call: PortalCall,
  { query = {}, document, patience_ms = PORTAL_PATIENCE_MS }: PortalQuestion,
): Promise<PortalAnswer> {
  const { method, path, ...known } = PORTAL_CALLS[call];
  const asked = 'query' in known ? known.query : [];
  const address = `${login.address.replace(/\/$/, '')}/${login.paths[path] ?? path}`;
  const named = (header: string) => login.header_names[header] ?? header;
  try {
    const answer = await requestJson(
      withQuery(address, Object.fromEntries(asked.map(name => [name, query[name]]))),
      {
        method,
        headers: {
          ...login.headers,
          [named('gstin')]: gstin,
          [named(path.startsWith('ewayapi') ? 'username' : 'user_name')]: login.user,
          [named('password')]: login.password,
          [named('requestid')]: newId(),
        },
        ...(method === 'POST' && { body: document ?? {} }),
        timeoutMs: patience_ms,
      },
    );
    return readAnswer(answer) ?? refuseSilence();
  } catch (error) {
    if (!(error instanceof RequestFailure)) throw error;
    if (!error.isSent)
      throw new Refusal(503, "The e-invoice portal can't be reached. Try again in a moment.");
    // What stands before the portal, such as a gateway that waited in vain, doesn't answer in the portal's form.
    const isAnswered = error.status < 500 || (isRecord(error.content) && 'success' in error.content);
    return (isAnswered && readAnswer(error.content)) || refuseSilence();
  }
}

async function findLogin(control: Control, device: LoginKeeper, gstin: string): Promise<Login> {
  const settings = await readPortalSettings(control.portalSettings);
  if (!settings) {
    const kept = readKeptLogin(control, device);
    if (kept) return JSON.parse(kept);
    throw new Refusal(503, NOT_SET_UP, NO_PORTAL_LOGIN);
  }
  const { companies, ...provider } = settings;
  settleLogins(control, Object.keys(companies));
  const shared = companies[gstin];
  const user = companies[device.store] ?? (ownsLogin(control, gstin, device.store) ? shared : undefined);
  if (!user) {
    forgetLogin(control, device.store);
    throw new Refusal(503, shared ? NOT_BY_GSTIN : NOT_SET_UP, NO_PORTAL_LOGIN);
  }
  const login = { ...provider, ...user };
  keepLogin(control, device, JSON.stringify(login));
  return login;
}

/**
 * Settles whose the logins are that name a GSTIN, since everybody may sign up with any: a login that is there before a
 * sign-up belongs to an earlier company.
 */
export async function settlePortalLogins(control: Control): Promise<void> {
  const settings = await readPortalSettings(control.portalSettings).catch(() => null);
  if (settings) settleLogins(control, Object.keys(settings.companies));
}

function isPortalCall(call: string): call is PortalCall {
  return Object.hasOwn(PORTAL_CALLS, call);
}

/** A password goes over the network in the clear only where there is no network. */
function isSafe(address: string): boolean {
  return isOwnAddress(address) || (URL.canParse(address) && new URL(address).protocol === 'https:');
}

/**
 * Reads the settings at each call, so that a company can be added without a new start; null where there is no such
 * file.
 */
async function readPortalSettings(file: string): Promise<PortalSettings | null> {
  const text = await readTextIfThere(file);
  if (text === null) return null;
  const result = portalSettings.safeParse(readJson(text));
  if (result.success) return result.data;
  const [issue] = result.error.issues;
  // The setting is named without its value, which may be a password.
  console.error(`${file} is not usable: ${issue?.path.join('.')} (${issue?.message}).`);
  throw new Refusal(
    503,
    "E-invoices aren't set up correctly. Whoever set up Zarvo finds the reason in the service's log.",
  );
}

function readAnswer(content: unknown): PortalAnswer | null {
  if (!isRecord(content)) return null;
  const { success, message, result = null, info = null } = content;
  if (success !== true && typeof message !== 'string') return null;
  return { success: success === true, message: typeof message === 'string' ? message : '', result, info };
}

/**
 * Tells of a portal that hasn't answered. It may have done its work all the same: whoever asked finds out by asking for
 * the document.
 */
function refuseSilence(): never {
  throw new Refusal(502, 'The e-invoice portal has not answered. Try again in a moment.');
}
