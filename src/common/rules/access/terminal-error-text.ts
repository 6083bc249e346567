/** A terminal's failure reads "DEVICE_OFFLINE: No se pudo…": callers decide by the code, the user gets the sentence. */

/** A text that doesn't begin with a code is all message. */
export function splitErrorText(text: string): { code?: string; message: string } {
  const [prefix, code] = /^([A-Z_]+):\s*/.exec(text) ?? [''];
  return { code, message: text.slice(prefix.length) };
}
