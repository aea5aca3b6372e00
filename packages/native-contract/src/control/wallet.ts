import { endpoint } from '../endpoint';

/** Amounts are whole paise. */
export interface Wallet {
  balance: number;
  /** Whether the signed-in user owns it. */
  mine: boolean;
  owner_email: string;
  owner_name: string;
}

export interface WalletEntry {
  id: string;
  /** YYYY-MM-DD hh:mm:ss, Indian time. */
  at: string;
  /** GSTIN, or the store's id where it has none; empty when the entry is for no store. */
  store: string;
  request: string;
  amount: number;
  /** Money added, not charged. */
  credit: boolean;
  balance: number;
}

export const readWallet = endpoint('GET', '/api/control/stores/:store/wallet').answers<Wallet>();

/** Newest first, for the wallet's owner alone. */
export const listWalletUsage = endpoint('GET', '/api/control/stores/:store/wallet/usage').answers<{
  items: WalletEntry[];
}>();
