/** A failure whose message is written for the user. Screens show it as it is; the text of any other error is for the log. */
export class ActionError extends Error {
  override readonly name: string = 'ActionError';
  /** The code of the failed envelope, for screens that treat some failures differently. */
  readonly code?: string;

  constructor(message: string, code?: string) {
    super(message);
    this.code = code;
  }
}

/** The text to show for anything that was caught. */
export const messageForUser = (caught: unknown, fallback: string): string =>
  (caught instanceof ActionError && caught.message) || fallback;
