/** Who keeps a store's books, as the control service says it. */
export interface Authority {
  /** 0 until a first main device; raised only when a main device is made. */
  epoch: number;
  /** Empty while there is none. */
  primary_device_id: string;
  primary_label: string;
  status: AuthorityStatus;
  /** Empty only while the store never had a main device. */
  lease_expires_at: string;
  /** The service's own word. Nobody compares the time above with another clock. */
  lease_valid: boolean;
  /** How long the lease still holds, below zero since when it has ended; older services don't tell. */
  lease_left_ms?: number;
  /** The main device has said that it closes. Older services don't tell. */
  has_closed?: boolean;
  last_verified_backup_id: string;
  ledgers: { ledger_id: string }[];
  /** Years whose backups the service has lost, or that never had one. Older services don't say it. */
  without_backup?: string[] | undefined;
  /** Years that other devices have open, to edit them through the main device. Older services don't say it. */
  open_elsewhere?: string[];
  /** The four below are there only while a move is under way. */
  handoff_id?: string;
  target_device_id?: string;
  final_backup_id?: string;
  /** Ledger id → id of its verified final backup. */
  final_backups?: Record<string, string>;
  handoff?: Handoff;
}

/** "pending": a move was asked for; "frozen": the old main device has stopped editing. */
export type AuthorityStatus =
  'unassigned' | 'active' | 'pending' | 'frozen' | 'recovery_required' | 'unmanaged';

export interface Handoff {
  handoff_id: string;
  target_device_id: string;
  started_at: string;
  final_backup_id: string;
  final_backup_verification_status: string;
  final_backups: Record<string, string>;
}

/** What a device keeps of it, to open its own books without the network. */
export type RememberedAuthority = Pick<Authority, 'epoch' | 'primary_device_id' | 'status'>;

/** What the desktop tells the engine about the last word of the control service. */
export type HeardAuthority =
  | { authority: Pick<Authority, 'epoch' | 'primary_device_id' | 'without_backup'> }
  | { refused: 'removed' | 'refused' };
