/** What whoever runs the control service can have it do: each is a script of its own, named on the command line. */
export const SERVICE_COMMANDS = ['companies', 'password', 'next-year', 'credit', 'take-books'];
