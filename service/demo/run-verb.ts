/** Every file in `verbs/` is found here: its name is the verb, and its default export is a `Verb`. */
/// <reference types="vite/types/importMeta.d.ts" />
import path from 'node:path';
import type { RunningDemo, Verb, VerbResult } from './verb';

const verbs = new Map(
  Object.entries(import.meta.glob<Verb>(['./verbs/*.ts', '!**/*.test.ts'], { eager: true, import: 'default' })).map(
    ([file, verb]) => [path.basename(file, '.ts'), verb],
  ),
);

const help = () =>
  [...verbs].map(([name, { usage = '', description }]) => `  ${name} ${usage}\n      ${description}`).join('\n');

export async function runVerb(demo: RunningDemo, [name, ...args]: string[]): Promise<VerbResult> {
  const verb = verbs.get(name ?? '');
  if (!verb)
    return { ok: false, message: `${name ? `Unknown verb "${name}".` : 'Name a verb.'} The verbs are:\n${help()}` };
  try {
    return { ok: true, message: await verb.run(demo, args) };
  } catch (error) {
    return { ok: false, message: error instanceof Error ? error.message : String(error) };
  }
}
