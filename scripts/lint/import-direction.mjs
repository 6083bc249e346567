// Lint rule: src/app imports features, features import src/common, never the reverse; an area of features imports only lower
// ones, and no two features need each other; the main process imports no screens.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';

const root = path.resolve(import.meta.dirname, '../..');

/** What the interface may import from the main process: contracts that use no Node API. */
const SHARED_BY_MAIN = ['main/bridge/', 'main/powersync/tables/'];

/** What the main process and the service may import from the interface: code that uses no browser API. */
const SHARED_BY_COMMON = [
  ...['access', 'async', 'days', 'error-reporting', 'money', 'powersync', 'rules', 'text'].map(
    (folder) => `src/common/${folder}/`,
  ),
  'src/common/group-by',
];

/** The areas of src/features, lowest first: each imports only from those before it. ARCHITECTURE.md says what each is for. */
export const AREAS = [
  'people',
  'settings',
  'plans',
  'promotions',
  'engagement',
  'inventory',
  'members',
  'sales',
  'facilities',
  'finance',
  'access-control',
  'admin',
  'classes',
  'gym-calendar',
  'stock',
  'imports',
  'jukebox',
  'staff',
  'tasks',
  'reception',
  'system',
];

/** @param {string} file @param {string[]} folders */
const startsWithOne = (file, folders) => folders.some((folder) => file.startsWith(folder));

/** An area holds only feature folders, so a folder with a `public/` or files of its own is itself a feature. @param {string} name */
function isFeatureOnDisk(name) {
  const folder = path.join(root, 'src/features', name);
  if (!existsSync(folder)) return false;
  return readdirSync(folder, { withFileTypes: true }).some((entry) => entry.isFile() || entry.name === 'public');
}

/**
 * "reception" or "finance/expenses"; undefined for a file outside `src/features`.
 * @param {string} file @param {(name: string) => boolean} isFeature
 */
function featureOf(file, isFeature) {
  const [, first, second] = /^src\/features\/([^/]+)\/([^/]+)/.exec(file) ?? [];
  if (!first) return undefined;
  return isFeature(first) ? first : `${first}/${second}`;
}

/** Why one feature may not import another. @param {string} here @param {string} there @returns {string | null} */
function forbiddenArea(here, there) {
  const [importing, imported] = /** @type {[string, string]} */ ([here, there].map((feature) => feature.split('/')[0]));
  if (![importing, imported].every((area) => AREAS.includes(area)))
    return 'every area of src/features has its place in AREAS (import-direction.mjs)';
  return AREAS.indexOf(imported) > AREAS.indexOf(importing) ? `the area ${imported} stands above ${importing}` : null;
}

/**
 * @param {string} from importing file, relative to the project
 * @param {string} to imported file, relative to the project
 * @returns {string | null} why the import is not allowed
 */
export function forbiddenImport(from, to, isFeature = isFeatureOnDisk) {
  const isTest = /\.test\.tsx?$/.test(from) || /^(e2e|src\/common\/testing|main\/.+\/testing)\//.test(from);
  if (from.startsWith('src/')) {
    if (to.startsWith('main/') && !startsWithOne(to, SHARED_BY_MAIN) && !isTest)
      return 'the interface imports only the bridge contract and the table definitions from main/';
    if (to.startsWith('platform/') || to.startsWith('service/'))
      return isTest
        ? null
        : 'the interface reaches the platform and the service only through the bridge and the REST API';
    if (from.startsWith('src/common/') && /^src\/(features|app)\//.test(to))
      return 'src/common never imports a feature or the frame';
    if (from.startsWith('src/features/') && to.startsWith('src/app/')) return 'a feature never imports the frame';
    const [here, there] = [featureOf(from, isFeature), featureOf(to, isFeature)];
    if (there && here && here !== there)
      return to.startsWith(`src/features/${there}/public/`)
        ? forbiddenArea(here, there)
        : `another feature is used through its public files (src/features/${there}/public/)`;
  }
  if (
    /^(main|platform|service)\//.test(from) &&
    to.startsWith('src/') &&
    !startsWithOne(to, SHARED_BY_COMMON) &&
    !isTest
  )
    return 'main/, platform/ and service/ may import only the folders of src/common that use no browser API';
  if (from.startsWith('platform/') && to.startsWith('main/') && !isTest) return 'platform/ never imports main/';
  if (from.startsWith('main/') && to.startsWith('service/') && !isTest)
    return 'the desk reaches the service only over the network';
  return null;
}

/** @param {string} file @param {string} source */
export function targetOf(file, source) {
  if (source.startsWith('@/')) return `src/${source.slice(2)}`;
  if (source.startsWith('@main/')) return `main/${source.slice(6)}`;
  if (source.startsWith('.'))
    return path.relative(root, path.resolve(path.dirname(file), source)).replaceAll('\\', '/');
  return null;
}

/** @typedef {Map<string, Set<string>>} FeatureImports the features that each feature imports */

/** @returns {FeatureImports} */
function readFeatureImports() {
  const features = path.join(root, 'src/features');
  /** @type {FeatureImports} */
  const imports = new Map();
  const single = new Set(AREAS.filter(isFeatureOnDisk));
  const isFeature = (/** @type {string} */ name) => single.has(name);
  for (const name of readdirSync(features, { recursive: true, encoding: 'utf8' })) {
    if (!/\.tsx?$/.test(name)) continue;
    const file = path.join(features, name);
    const here = featureOf(`src/features/${name.replaceAll('\\', '/')}`, isFeature) ?? '';
    for (const [, source = ''] of readFileSync(file, 'utf8').matchAll(/(?:from|import)\s*\(?\s*'([^']+)'/g)) {
      const there = featureOf(targetOf(file, source) ?? '', isFeature);
      if (there && there !== here) imports.set(here, (imports.get(here) ?? new Set()).add(there));
    }
  }
  return imports;
}

/**
 * The shortest way by which `there` needs `here`, both included; null when it doesn't.
 * @param {string} here @param {string} there @param {FeatureImports} imports @returns {string[] | null}
 */
export function wayBack(here, there, imports) {
  const ways = [[there]];
  const seen = new Set([there]);
  for (const way of ways) {
    const last = way.at(-1) ?? '';
    if (last === here) return way;
    for (const next of imports.get(last) ?? [])
      if (!seen.has(next)) {
        seen.add(next);
        ways.push([...way, next]);
      }
  }
  return null;
}

/** @type {FeatureImports | undefined} */
let onDisk;

/** @param {string} from @param {string} to @returns {string | null} */
function forbiddenCircle(from, to) {
  const [here, there] = [featureOf(from, isFeatureOnDisk), featureOf(to, isFeatureOnDisk)];
  if (!here || !there || here === there) return null;
  const way = wayBack(here, there, (onDisk ??= readFeatureImports()));
  return way && `these features import each other in a circle: ${[here, ...way].join(' → ')}`;
}

export const importDirection = {
  meta: { type: 'problem', schema: [] },
  /** @param {{ filename: string, report(problem: object): void }} context */
  create(context) {
    const from = path.relative(root, context.filename).replaceAll('\\', '/');
    /** @param {{ source?: { value: unknown } }} node */
    const check = (node) => {
      const source = node.source?.value;
      if (typeof source !== 'string') return;
      const to = targetOf(context.filename, source);
      const why = to && (forbiddenImport(from, to) ?? forbiddenCircle(from, to));
      if (why) context.report({ node, message: `Import of '${source}': ${why}.` });
    };
    return {
      ImportDeclaration: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
      ImportExpression: check,
    };
  },
};
