/** The server refuses a new password that is shorter. */
export const MIN_PASSWORD_LENGTH = 8;
