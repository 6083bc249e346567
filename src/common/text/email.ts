/** What passes for an e-mail address: no blanks, one at sign, and a dot somewhere after it. */
export const EMAIL_SHAPE = /^[^\s@]+@[^\s@][^\s@.]*\.[^\s@]+$/;
