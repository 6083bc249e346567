/** How a family of resources is written down: handlers by method and path, and what a handler is given. */
import type { Clock } from './clock';
import type { Identity, Session } from './identity';
import type { ObjectStorage } from './object-storage';
import type { Store } from './store';
import type { Switches } from './switches';

export interface ServiceParts {
  store: Store;
  clock: Clock;
  identity: Identity;
  objects: ObjectStorage;
  switches: Switches;
  /** Where stored files are reached. */
  storageAddress: string;
}

export interface OpenCall extends ServiceParts {
  /** The `:names` of the path. */
  params: Readonly<Record<string, string>>;
  query: URLSearchParams;
  body: Record<string, unknown>;
  header: (name: string) => string | null;
}

export interface Call extends OpenCall {
  session: Session;
}

type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';

/**
 * What a handler returns is the answer. Handlers run at once and to the end, each in one transaction: a refusal
 * undoes everything.
 */
export type Routes<C extends OpenCall = Call> = Record<`${Method} /${string}`, (call: C) => unknown>;

export interface Route<C extends OpenCall> {
  /** As declared: "PATCH /products/:id". */
  name: string;
  method: string;
  segments: readonly string[];
  handle: (call: C) => unknown;
}

/** Fixed words before names, so that "/users/check-email/x" doesn't count as the user "check-email". */
export function listRoutes<C extends OpenCall>(routes: Routes<C>): Route<C>[] {
  const sortKey = ({ segments }: Route<C>) =>
    segments.map((segment) => (segment.startsWith(':') ? '~' : segment)).join('/');
  return Object.entries(routes)
    .map(([name, handle]) => {
      const [method = '', path = ''] = name.split(' ');
      return { name, method, segments: path.split('/').slice(1), handle };
    })
    .toSorted((a, b) => (sortKey(a) < sortKey(b) ? -1 : 1));
}

function decoded(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}

export function matchRoute<C extends OpenCall>(routes: readonly Route<C>[], method: string, path: string) {
  const given = path.split('/').slice(1);
  for (const route of routes) {
    const { segments } = route;
    if (route.method !== method || segments.length !== given.length) continue;
    if (!segments.every((segment, at) => segment.startsWith(':') || segment === given[at])) continue;
    const named = segments.flatMap((segment, at) =>
      segment.startsWith(':') ? [[segment.slice(1), decoded(given[at]!)]] : [],
    );
    return { route, params: Object.fromEntries(named) as Record<string, string> };
  }
  return null;
}
