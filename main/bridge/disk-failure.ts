/** What the user reads when this computer's disk refuses a file or a row. Node, SQLite and Windows say it in English. */

const FAILURES: readonly [said: RegExp, text: string][] = [
  [
    /ENOSPC|EDQUOT|SQLITE_FULL|disk is full|no space left|not enough space/i,
    'El disco de este equipo está lleno. Libera espacio y vuelve a intentarlo.',
  ],
  [
    // With the colon: a network that refuses says "connect EACCES 192.168.1.201".
    /\b(EACCES|EPERM|EROFS|EBUSY): |readonly database|SQLITE_READONLY/,
    'Este equipo no deja escribir en su disco. Cierra otros programas que usen los archivos de Nubo Desk, también el antivirus, y vuelve a intentarlo.',
  ],
  [
    /\bEIO\b|disk I\/O error|SQLITE_IOERR/,
    'El disco de este equipo no responde bien. Revisa que tenga espacio libre y vuelve a intentarlo.',
  ],
];

/** Null for a failure of another kind. A text that is already worded stays as it is. */
export const diskFailureText = (said: string): string | null =>
  FAILURES.find(([pattern, text]) => said === text || pattern.test(said))?.[1] ?? null;
