import { readFile } from 'node:fs/promises';
import { identifier } from '@zarvo/native-contract/control/checks';
import { isSha256 } from '@zarvo/native-contract/identifier';
import { Refusal } from '@zarvo/service/refusal';
import * as z from 'zod/mini';

// The two files by which the desktop process says what to do. Each is read once: it deletes them afterwards.

const digest = z.string().check(z.refine(isSha256, 'not a SHA-256'));

const device = {
  control_url: z.url({ protocol: /^https?$/ }),
  store_id: identifier,
  ledger_id: identifier,
  device_id: identifier,
  device_secret: z.string().check(z.minLength(1)),
  data_dir: z.string().check(z.minLength(1)),
};

const managedConfig = z.object({
  ...device,
  host: z.string(),
  port: z.coerce.number().check(z.int(), z.gte(0), z.lte(65_535)),
  runtime_secret: z.string().check(z.minLength(32)),
  epoch: z.int(),
  role: z.enum(['primary', 'secondary']),
});

const installConfig = z.object({
  ...device,
  backup_id: identifier,
  root: digest,
  installation: z.object({
    backupId: identifier,
    epoch: z.int(),
    writable: z.boolean(),
    books: z.optional(z.string()),
    lostAfter: z.optional(z.string()),
  }),
  /** The books that are there are a main device's: keep them as a backup first. */
  preserve: z.boolean(),
  /** The user restores on the main device: only with the admin PIN, which never stands in a file. */
  needs_pin: z.optional(z.boolean()),
  epoch: z.int(),
});

export type ManagedConfig = z.infer<typeof managedConfig>;
export type InstallConfig = z.infer<typeof installConfig>;

export const readManagedConfig = (file: string) => readConfig(file, managedConfig);
export const readInstallConfig = (file: string) => readConfig(file, installConfig);

async function readConfig<Config>(file: string, check: z.ZodMiniType<Config>): Promise<Config> {
  const result = check.safeParse(JSON.parse(await readFile(file, 'utf8')));
  if (result.success) return result.data;
  // The issue is named without its value, which may be a secret.
  const [issue] = result.error.issues;
  throw new Refusal(400, `The configuration is not usable: ${issue?.path.join('.')} (${issue?.message}).`);
}

export function deviceAccess(config: ManagedConfig | InstallConfig) {
  return {
    controlUrl: config.control_url,
    storeId: config.store_id,
    ledgerId: config.ledger_id,
    deviceId: config.device_id,
    deviceSecret: config.device_secret,
  };
}
