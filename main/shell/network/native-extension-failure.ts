/** Recognises the one start-up failure that the user can mend by reinstalling: the database's native part didn't load. */

const LOADER_MESSAGE = /the specified module could not be found|no se puede encontrar el m[oó]dulo especificado/i;

export function isNativeExtensionLoadFailure(failure: unknown): boolean {
  if (typeof failure !== 'object' || failure === null) return false;
  const { message, stack } = failure as Partial<Record<'message' | 'stack', unknown>>;
  const text = [message, stack].filter((part) => typeof part === 'string').join('\n');
  return /\bloadExtension\b/.test(text) || LOADER_MESSAGE.test(text);
}
