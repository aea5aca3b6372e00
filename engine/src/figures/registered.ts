/** SQL for whether the party with this GSTIN is registered, or isn't, as `isRegistered` has it; the books keep it trimmed. */
export function registeredParty(gstin: string, isRegistered = true): string {
  return `${gstin} ${isRegistered ? '<>' : '='} ''`;
}
