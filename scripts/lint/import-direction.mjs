// Lint rule: src/app imports features, features import src/common, never the reverse; the main process imports no screens.
import { existsSync, readdirSync } from 'node:fs';
import path from 'node:path';

const root = path.resolve(import.meta.dirname, '../..');

/** What the interface may import from the main process: contracts that use no Node API. */
const SHARED_BY_MAIN = ['main/bridge/', 'main/powersync/tables/'];

/** What the main process and the service may import from the interface: code that uses no browser API. */
const SHARED_BY_COMMON = ['access', 'async', 'days', 'error-reporting', 'money', 'powersync', 'rules', 'text'].map(
  (folder) => `src/common/${folder}/`,
);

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
    if (there && here && here !== there && !to.startsWith(`src/features/${there}/public/`))
      return `another feature is used through its public files (src/features/${there}/public/)`;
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
      const why = to && forbiddenImport(from, to);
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
