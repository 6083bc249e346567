/** What a row of an imported roster may hold. The desk checks it before sending, and the server again. */

/** In characters: the name, the e-mail and the reason of a discount. */
export const SHORT_TEXT_LIMIT = 500;
/** The address and the comments. */
export const LONG_TEXT_LIMIT = 5000;

/** With the country code, if written. */
export const MEMBER_PHONE_PATTERN = /^\d{10,15}$/;

export const MEMBER_EMAIL_PATTERN =
  /^(?!\.)(?!.*\.\.)[a-z\d.!#$%&'*+/=?^_`{|}~-]+(?<!\.)@(?:[a-z\d](?:[a-z\d-]{0,61}[a-z\d])?\.)+[a-z]{2,}$/i;
