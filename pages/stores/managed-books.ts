import type { RuntimeMode } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';

const MANAGED: readonly RuntimeMode[] = ['managed_primary', 'managed_readonly', 'connected_primary'];

/** Whether the open books belong to a company of the control service. */
export function useManagedBooks(): boolean {
  return MANAGED.includes(useRuntime().mode);
}
