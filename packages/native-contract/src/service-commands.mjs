/** What whoever runs the control service can have it do: each is a script of its own, named on the command line. */
export const SERVICE_COMMANDS = ['companies', 'password', 'next-year', 'credit', 'take-books'];

/** What whoever looks after a computer can do with the books on it, whoever keeps its accounts: scripts of the engine. */
export const BOOKS_COMMANDS = ['remove-pin'];
