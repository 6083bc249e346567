// Lint rule: stored instants come in several text forms, so they are read only by `src/common/days`.
import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';

/** @typedef {any} SyntaxNode The linter exports no types for its syntax tree. */

const root = path.resolve(import.meta.dirname, '../..');
const tablesFolder = path.join(root, 'main/powersync/tables');

/** The columns declared as `instant()` in any table. */
const columns = new Set(
  readdirSync(tablesFolder)
    .filter((file) => file.endsWith('.ts'))
    .flatMap((file) => [...readFileSync(path.join(tablesFolder, file), 'utf8').matchAll(/(\w+): instant\(/g)])
    .map(([, name = '']) => name),
);
const properties = new Set(
  [...columns].flatMap((name) => [name, name.replace(/_([a-z])/g, (_, letter) => letter.toUpperCase())]),
);

const COLUMN = String.raw`(?:\w+\.)?(?:${[...columns].join('|')})\b`;
const ORDERING = String.raw`(?:<=|>=|<(?!>)|(?<!<)>)`;
const SQL_ON_RAW_TEXT = new RegExp(
  [
    String.raw`\b${COLUMN}\s*(?:${ORDERING}|(?:NOT )?BETWEEN\b)`,
    String.raw`${ORDERING}\s*${COLUMN}`,
    String.raw`\b(?:MAX|MIN)\(\s*${COLUMN}\s*\)`,
    String.raw`\b${COLUMN}\s+(?:ASC|DESC)\b`,
    // A term of its own, not one inside a function call.
    String.raw`ORDER BY\s+(?:(?:[^()]|\([^()]*\))*?,\s*)?${COLUMN}(?!\s+IS\b)`,
  ].join('|'),
);

/**
 * `sale.createdAt`, `row.created_at`, also behind `?.`, `!`, `as` and `??`.
 * @param {SyntaxNode} node
 * @returns {boolean}
 */
function isStoredInstant(node) {
  if (node?.type === 'MemberExpression') return !node.computed && properties.has(node.property.name);
  if (node?.type === 'LogicalExpression') return isStoredInstant(node.left);
  const isWrapper = ['ChainExpression', 'TSNonNullExpression', 'TSAsExpression'].includes(node?.type);
  return isWrapper && isStoredInstant(node.expression);
}

/** @param {string} file */
const isDeskCode = (file) =>
  /^(src|main)\//.test(file) && !file.startsWith('src/common/days/') && !/\.test\.tsx?$|\/testing\//.test(file);

const READ = 'Read a stored instant with leerMarcaDeTiempo, a day or typed text with parseDay (src/common/days).';
const COMPARE = 'Stored instants come in several text forms: compare them with compareInstants (src/common/days).';
const SQL = 'stored instants come in several text forms. Use the instant clauses or expresionDeInstante.';

export const storedInstants = {
  meta: { type: 'problem', schema: [] },
  /**
   * @param {{ filename: string, report(problem: object): void }} context
   * @returns {Record<string, (node: SyntaxNode) => void>}
   */
  create(context) {
    if (!isDeskCode(path.relative(root, context.filename).replaceAll('\\', '/'))) return {};
    /** @type {(isWrong: unknown, node: SyntaxNode, message: string) => unknown} */
    const reportIf = (isWrong, node, message) => isWrong && context.report({ node, message });
    /** @type {(node: SyntaxNode, text: unknown) => void} */
    const checkSql = (node, text) => {
      const found = typeof text === 'string' && SQL_ON_RAW_TEXT.exec(text)?.[0];
      reportIf(found, node, `"${found}": ${SQL}`);
    };
    return {
      MemberExpression(node) {
        reportIf(node.object.name === 'Date' && node.property.name === 'parse', node, READ);
        reportIf(node.property.name === 'localeCompare' && isStoredInstant(node.object), node, COMPARE);
      },
      ImportSpecifier: (node) => reportIf(['parseISO', 'parseJSON'].includes(node.imported.name), node, READ),
      NewExpression: (node) => reportIf(node.callee.name === 'Date' && isStoredInstant(node.arguments[0]), node, READ),
      CallExpression: (node) =>
        reportIf(node.callee.name === 'parseDay' && isStoredInstant(node.arguments[0]), node, READ),
      BinaryExpression: (node) =>
        reportIf(/^[<>]=?$/.test(node.operator) && [node.left, node.right].some(isStoredInstant), node, COMPARE),
      Literal: (node) => checkSql(node, node.value),
      TemplateLiteral: (node) =>
        checkSql(node, node.quasis.map((/** @type {SyntaxNode} */ part) => part.value.raw).join('?')),
    };
  },
};
