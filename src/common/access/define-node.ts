/** The vocabulary in which the access tree is declared: plain data, one constructor for each kind of node. */
import type { PairText } from './legacy-permissions';

export type NavigationKind = 'module' | 'section' | 'tab';
export type AccessNodeKind = NavigationKind | 'action' | 'figure';

export interface AccessNodeDef<K extends string = string, T extends AccessNodeKind = AccessNodeKind> {
  /** Dotted path: the part before the last dot is the parent's key. */
  key: K;
  kind: T;
  label: string;
  /** The pairs that a holder of this node needs on the server. */
  requires: readonly PairText[];
  /** What a role without a profile must hold to keep this node; absent: `requires`. */
  legacy?: readonly PairText[];
  /** Pattern of the screen that the node governs. */
  route?: string;
  /** Opening the parent doesn't open this screen: it shows money, writes, or belongs to another duty. */
  explicit?: true;
  /** Figures that show in full wherever this node is open or allowed. */
  implies?: readonly string[];
  /** What a role without a profile sees of a figure that its pairs don't reach. */
  fallback?: 'hide' | 'mask';
  money?: true;
  /** The server sends the amounts only to holders of a `carriedBy` pair (and, with `ownerCarried`, to their owner). */
  serverProtected?: boolean;
  carriedBy?: readonly PairText[];
  ownerCarried?: boolean;
  /** Replica columns whose amounts the figure governs, "table.column"; for the reader, nothing evaluates them. */
  columns?: readonly string[];
  group?: 'admin';
  /** Note for whoever sets up roles. */
  help?: string;
  /** Why no screen offers this node yet: it can't be granted. */
  sinPantalla?: string;
}

type Pairs = readonly PairText[];
type ScreenOptions = Pick<AccessNodeDef, 'route' | 'explicit' | 'implies' | 'help'>;

export function area<const K extends string>(
  key: K,
  label: string,
  requires: Pairs,
  options?: Pick<AccessNodeDef, 'route' | 'group' | 'help'>,
): AccessNodeDef<K, 'module'> {
  return { key, kind: 'module', label, requires, ...options };
}

export function section<const K extends string>(
  key: K,
  label: string,
  requires: Pairs,
  options?: ScreenOptions,
): AccessNodeDef<K, 'section'> {
  return { key, kind: 'section', label, requires, ...options };
}

export function tab<const K extends string>(
  key: K,
  label: string,
  requires: Pairs,
  options?: ScreenOptions,
): AccessNodeDef<K, 'tab'> {
  return { key, kind: 'tab', label, requires, ...options };
}

export function action<const K extends string>(
  key: K,
  label: string,
  requires: Pairs,
  options?: Pick<AccessNodeDef, 'implies' | 'help' | 'sinPantalla'>,
): AccessNodeDef<K, 'action'> {
  return { key, kind: 'action', label, requires, ...options };
}

type FigureOptions = Pick<AccessNodeDef, 'legacy' | 'help'> & { fallback: 'hide' | 'mask' };

/** A figure that is no money: counts and names, which every replica holds. */
export function figure<const K extends string>(
  key: K,
  label: string,
  requires: Pairs,
  options: FigureOptions,
): AccessNodeDef<K, 'figure'> {
  return { key, kind: 'figure', label, requires, ...options };
}

/** A figure of money. Without `carriedBy` the amounts reach every replica and only the screen hides them. */
export function amount<const K extends string>(
  key: K,
  label: string,
  requires: Pairs,
  options: FigureOptions & { carriedBy?: Pairs; ownerCarried?: true; columns: readonly string[] },
): AccessNodeDef<K, 'figure'> {
  const { carriedBy = [], ownerCarried = false, ...rest } = options;
  return {
    key,
    kind: 'figure',
    label,
    requires,
    money: true,
    serverProtected: carriedBy.length > 0,
    carriedBy,
    ownerCarried,
    ...rest,
  };
}
