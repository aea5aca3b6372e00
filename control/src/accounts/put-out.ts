import { rows, run } from '@zarvo/service/database';
import { type ControlRecords, inOneStep, timeText } from '../control';
import { setPassword } from './accounts';

interface OwnCompany {
  trade_name: string;
  place: string;
}

/**
 * Sets a new password and puts everybody out: nobody who was signed in, and no device of the account's companies, has
 * anything left by which he could keep others from their place. Each company keeps its main device, which proves itself
 * anew by its books. Answers the companies.
 */
export function putEverybodyOut(control: ControlRecords, email: string, passwordHash: string): OwnCompany[] {
  return inOneStep(control, () => {
    const { database } = control;
    const account = setPassword(control, email, passwordHash);
    run(database, 'DELETE FROM sign_ins WHERE account = ?', account);
    const isTheirs = 'store IN (SELECT id FROM stores WHERE owner = ?)';
    run(
      database,
      `DELETE FROM device_sign_ins WHERE device IN (SELECT id FROM devices WHERE ${isTheirs})`,
      account,
    );
    run(
      database,
      `DELETE FROM devices WHERE ${isTheirs} AND id NOT IN (SELECT primary_device FROM stores)`,
      account,
    );
    // No secret has this hash.
    run(database, `UPDATE devices SET secret_hash = randomblob(32) WHERE ${isTheirs}`, account);
    run(
      database,
      `UPDATE stores SET status = iif(handoff = '', status, 'active'), handoff = '', handoff_target = '',
           handoff_started_at = '', lease_expires_at = min(lease_expires_at, ?)
         WHERE owner = ?`,
      timeText(control),
      account,
    );
    return rows<OwnCompany>(
      database,
      'SELECT trade_name, place FROM stores WHERE owner = ? ORDER BY trade_name, id',
      account,
    );
  });
}
