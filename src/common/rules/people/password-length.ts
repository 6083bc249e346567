/** The server refuses a new password that is shorter. */
export const MIN_PASSWORD_LENGTH = 8;

/** Spaces around a password belong to it, but don't count. */
export const isLongEnough = (password: string): boolean => password.trim().length >= MIN_PASSWORD_LENGTH;
