/** Turns the declared namespaces into the functions of `window.api`. */
import type { PageTransport } from '../../platform/page/transport';
import type { WindowApi } from './contract';
import type { ApiNamespaceConfig } from './namespaces';
import type { PreviewWriteLock } from './preview-write-lock';

/**
 * `typeof null` is 'object' too, hence the second test.
 */
const isObject = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null;

/**
 * Collects the problems instead of stopping at the first, so one error names them all. Without a
 * methods object there is nothing to go through, so it returns at once.
 */
function problemsOf(config: ApiNamespaceConfig): string[] {
  const problems: string[] = [];
  if (typeof config.namespace !== 'string' || !config.namespace)
    problems.push('API config must have a valid namespace string');
  if (!isObject(config.methods)) return [...problems, 'API config must have a methods object'];
  for (const [name, method] of Object.entries<unknown>(config.methods)) {
    if (!isObject(method)) {
      problems.push(`Method '${name}' must be a valid object`);
      continue;
    }
    if (typeof method.channel !== 'string' || !method.channel)
      problems.push(`Method '${name}' must have a valid channel string`);
    if (typeof method.writes !== 'boolean') problems.push(`Method '${name}' must declare \`writes\` (true/false)`);
    if (method.params !== undefined && !Array.isArray(method.params))
      problems.push(`Method '${name}' params must be an array if provided`);
  }
  return problems;
}

/** Throws on a wrong declaration: a method without its `writes` flag would slip past the preview lock. */
export function buildApi(
  namespaces: readonly ApiNamespaceConfig[],
  transport: Pick<PageTransport, 'invoke'>,
  lock: PreviewWriteLock,
): WindowApi {
  const api: Record<string, unknown> = {};
  let methodCount = 0;

  for (const config of namespaces) {
    // Checked before any method of this namespace is built or reaches the lock.
    const problems = problemsOf(config);
    if (problems.length > 0)
      throw new Error(`Invalid API configuration for '${config.namespace}': ${problems.join(', ')}`);
    const methods = Object.entries(config.methods).map(([name, { channel, writes }]) => {
      // The lock learns the write channels here, by channel and not by method, which is how it can
      // also refuse them on the raw bridge.
      if (writes) lock.addWriteChannel(channel);
      // The lock is asked at each call, not while building, so setting or clearing a label takes
      // effect at once on functions the page already holds. A refusal is returned as the result,
      // and `invoke` is then not reached.
      const call = async (...args: unknown[]) => lock.refusalOf(channel) ?? transport.invoke(channel, args);
      return [name, call] as const;
    });
    api[config.namespace] = Object.fromEntries(methods);
    methodCount += methods.length;
    console.log(`✅ [Unified API] Registered '${config.namespace}' with ${methods.length} methods`);
  }

  // Checked before the assignment below, which would silently replace a namespace of that name.
  if ('writeLock' in api)
    throw new Error("Invalid API configuration: 'writeLock' is reserved for the preview write lock");
  api.writeLock = { set: (label: unknown) => lock.set(label) };
  console.log(
    `✅ [Unified API] Successfully registered ${Object.keys(api).length} namespaces with ${methodCount} total methods under window.api`,
  );
  return api as unknown as WindowApi;
}
