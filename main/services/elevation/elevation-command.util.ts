/** The PowerShell command that starts another PowerShell behind the Windows administrator prompt. */

/** PowerShell also ends a literal at a typographic single quote, which a user's folder name may hold. */
const SINGLE_QUOTES = /['\u2018-\u201B]/g;

export function quotePowerShellArg(argument: string): string {
  const literal = `'${argument.replaceAll(SINGLE_QUOTES, '$&$&')}'`;
  // Start-Process joins its arguments with blanks and quotes none of them.
  return /\s/.test(argument) ? `([char]34 + ${literal} + [char]34)` : literal;
}

export function runAsAdminCommand(args: readonly string[]): string {
  const literals = args.map(quotePowerShellArg).join(',');
  return `$p = Start-Process -FilePath 'powershell.exe' -Verb RunAs -Wait -PassThru -ArgumentList ${literals}; exit $p.ExitCode`;
}
