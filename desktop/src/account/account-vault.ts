import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { ControlAccount } from '@zarvo/native-contract/bridge';
import { isIdentifier } from '@zarvo/native-contract/identifier';
import { remove } from '@zarvo/service/held-files';
import { writeFileSafely } from '@zarvo/service/safe-file';
import type { Platform } from '../platform/platform';
import { fieldsOf } from '../window/saved-tab';

const MAX_TOKEN = 20_000;
const MAX_EMAIL = 320;

/** An account of the control service with nothing beside its three fields; null when it is none. */
export function validAccount(value: unknown): ControlAccount | null {
  const { token, userId, email } = fieldsOf(value);
  const hasToken = typeof token === 'string' && token !== '' && token.length <= MAX_TOKEN;
  const hasEmail = typeof email === 'string' && email.length <= MAX_EMAIL;
  return hasToken && hasEmail && isIdentifier(userId) ? { token, userId, email } : null;
}

/** Keeps the signed-in account from one start to the next. Whatever fails here costs no more than a sign-in. */
export class AccountVault {
  readonly #file: string;
  readonly #secrets: Platform['secrets'];

  constructor({ userData, secrets }: Pick<Platform, 'userData' | 'secrets'>) {
    this.#file = join(userData, 'account.vault');
    this.#secrets = secrets;
  }

  async load(): Promise<ControlAccount | null> {
    try {
      return validAccount(JSON.parse(await this.#secrets.decrypt(await readFile(this.#file))));
    } catch {
      return null;
    }
  }

  async save(account: ControlAccount | null): Promise<void> {
    try {
      if (account) await writeFileSafely(this.#file, await this.#secrets.encrypt(JSON.stringify(account)));
      else await remove(this.#file);
    } catch {
      // The account can't be kept on this computer, and lasts until this process ends.
    }
  }
}
