/** For code that also runs in pages: Node.js has one of its own, which can be ended early. */
export function pause(ms: number): Promise<void> {
  return new Promise(resolve => setTimeout(resolve, ms));
}
