/** Joins class names; of two utilities that set the same property the later one holds. */
import { extendTailwindMerge } from 'tailwind-merge';

type ClassName =
  | string
  | number
  | false
  | null
  | undefined
  | readonly ClassName[]
  | { readonly [name: string]: unknown };

/**
 * Without these theme names the merge would not see that `rounded-control` and `rounded-full`
 * conflict, and would keep both.
 */
const merge = extendTailwindMerge({
  extend: { theme: { radius: ['control', 'card', 'dialog'], shadow: ['card', 'float'] } },
});

/**
 * Nested lists are flattened in order, and an object yields the names whose value is truthy. The
 * number 0 is dropped.
 */
function flatten(part: ClassName): string {
  if (!part) return '';
  if (typeof part === 'string' || typeof part === 'number') return String(part);
  if (Array.isArray(part)) return part.map(flatten).filter(Boolean).join(' ');
  return Object.entries(part)
    .filter(([, wanted]) => wanted)
    .map(([name]) => name)
    .join(' ');
}

export const mergeClassNames = (...parts: ClassName[]): string => merge(flatten(parts));
