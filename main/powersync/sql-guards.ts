/** What SQL the window may run on the replica. Its text is untrusted: a page can be made to send anything. */

const LITERALS =
  /--[^\n]*|\/\*[\s\S]*?(?:\*\/|$)|'[^']*(?:''[^']*)*(?:'|$)|"[^"]*(?:""[^"]*)*(?:"|$)|`[^`]*(?:``[^`]*)*(?:`|$)|\[[^\]]*(?:\]|$)/g;

/** The statement without its comments, string values and quoted names, so that no word inside them counts. */
const blankSqlLiterals = (sql: string): string =>
  sql.replace(LITERALS, (piece) => (piece.startsWith("'") ? "''" : ' '));

/** In each list the first rule that matches decides. Those for the raw text also see quoted names and string values. */
interface Rule {
  matches: RegExp;
  refusal: string;
}

const SYNC_FUNCTIONS: Rule = {
  matches: /\bpowersync_/i,
  refusal: 'La sincronización no se maneja desde la interfaz.',
};
const CREDENTIALS: Rule = {
  matches: /user_credentials/i,
  refusal: 'Las credenciales no se manejan desde la interfaz.',
};
/** Colleagues' sales with their amounts. */
const KEPT_DRAWERS: Rule = {
  matches: /kept_drawers/i,
  refusal: 'Los cortes guardados de otras personas no se manejan desde la interfaz.',
};

const READ_RULES: readonly Rule[] = [
  SYNC_FUNCTIONS,
  CREDENTIALS,
  KEPT_DRAWERS,
  // Holds every table's rows, those of the credentials too.
  { matches: /ps_oplog/i, refusal: 'El registro de la sincronización no se lee desde la interfaz.' },
];

const WRITE_RULES: readonly Rule[] = [
  SYNC_FUNCTIONS,
  CREDENTIALS,
  KEPT_DRAWERS,
  { matches: /\bps_\w/i, refusal: 'Las tablas internas de la sincronización no se escriben desde la interfaz.' },
  {
    matches: /\bsqlite_(?:master|schema|temp_master|temp_schema|sequence)\b/i,
    refusal: 'El esquema de la base no se toca desde la interfaz.',
  },
];

// SQLite skips semicolons before a statement, and applies some pragmas while it prepares them, even under EXPLAIN.
const SCHEMA_STATEMENT = /^[\s(;]*(?:create|drop|alter|attach|detach|pragma|vacuum|reindex|analyze|explain)\b/i;
const TRANSACTION_STATEMENT = /^[\s(;]*(?:begin|commit|end|rollback|savepoint|release)\b/i;

const refusalBy = (rules: readonly Rule[], sql: string) => rules.find(({ matches }) => matches.test(sql))?.refusal;

/** Why a live or single read is refused; null when it may run. */
export function checkReadSql(sql: unknown): string | null {
  if (typeof sql !== 'string') return 'La consulta no es texto.';
  const refusal = refusalBy(READ_RULES, sql);
  if (refusal) return refusal;
  const shape = blankSqlLiterals(sql);
  const reads = /^[\s(]*(?:select|with|values)\b/i.test(shape);
  const writes = /\b(?:insert|update|delete|returning|replace\s+into)\b/i.test(shape);
  return reads && !writes ? null : 'Por la consulta de la interfaz sólo se lee.';
}

/** Why a write is refused; null when it may run. */
export function checkWriteSql(sql: unknown): string | null {
  if (typeof sql !== 'string') return 'La sentencia no es texto.';
  const refusal = refusalBy(WRITE_RULES, sql);
  if (refusal) return refusal;
  const shape = blankSqlLiterals(sql);
  if (SCHEMA_STATEMENT.test(shape)) return 'La interfaz escribe datos, no el esquema de la base.';
  if (TRANSACTION_STATEMENT.test(shape))
    return 'Cada lote ya es una transacción: la interfaz no las abre ni las cierra.';
  return null;
}

/** Logs and throws the refusal, if there is one. */
export function refuseSql(refusal: string | null, sql: unknown): void {
  if (refusal === null) return;
  const shown = typeof sql === 'string' ? sql.replace(/\s+/g, ' ').slice(0, 120) : typeof sql;
  console.warn(`[PowerSync] SQL de la interfaz rechazado (${refusal}): ${shown}`);
  throw new Error(refusal);
}
