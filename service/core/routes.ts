/** How a route is declared, what its handler receives, and how a request finds it. */
import type { Clock } from './clock';
import type { Identity, Session } from './identity';
import type { ObjectStorage } from './object-storage';
import type { Right, UserAccess } from './rights';
import type { Store } from './store';
import type { Switches } from './switches';

export interface ServiceParts {
  store: Store;
  clock: Clock;
  identity: Identity;
  objects: ObjectStorage;
  switches: Switches;
  /** The backend's own origin. */
  ownAddress: string;
  /** The origin of stored files' URLs. */
  storageAddress: string;
}

export interface PublicCall extends ServiceParts {
  /** The `:parameters` of the path. */
  params: Readonly<Record<string, string>>;
  query: URLSearchParams;
  body: Record<string, unknown>;
  header: (name: string) => string | null;
  /** The caller's network address. */
  address: string | null;
}

export interface Call extends PublicCall {
  session: Session;
  access: UserAccess;
}

/** Method and path pattern: "PATCH /products/:id". */
export type RouteName = `${'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'} /${string}`;

export interface Route {
  name: RouteName;
  right: Right;
  handle: (call: Call) => unknown;
}

interface PublicRoute {
  name: RouteName;
  right: 'public';
  handle: (call: PublicCall) => unknown;
}

export type AnyRoute = Route | PublicRoute;

/**
 * A route for signed-in staff who hold `right`. The handler is synchronous and returns the response body. A write runs in one
 * transaction, so throwing a `Refusal` undoes all of it. To refuse and still keep what it wrote, it returns the `Refusal`.
 */
export function route(name: RouteName, right: Right, handle: Route['handle']): Route {
  return { name, right, handle };
}

/**
 * An answer that hands out secrets. A repetition of the request gets the record without them, because answers are stored
 * and secrets never are.
 */
export class SecretAnswer {
  readonly record: object;
  readonly secrets: object;

  constructor(record: object, secrets: object) {
    this.record = record;
    this.secrets = secrets;
  }
}

/** A route that needs no session. */
export function publicRoute(name: RouteName, handle: PublicRoute['handle']): PublicRoute {
  return { name, right: 'public', handle };
}

/** The name without its parameters' names. "~" sorts after every fixed segment. */
const shapeOf = (name: RouteName) => name.replaceAll(/:[^/]+/g, '~');

/**
 * The routes of all files, in the order in which they are tried: fixed segments before parameters, so that
 * "/lockers/bulk" is not read as the locker "bulk".
 */
export function collectRoutes(files: Record<string, readonly AnyRoute[]>): AnyRoute[] {
  const declaredIn = new Map<string, string>();
  for (const [file, routes] of Object.entries(files))
    for (const { name } of routes) {
      const first = declaredIn.get(shapeOf(name));
      if (first) throw new Error(`Duplicate route: ${first} and ${name} in ${file}`);
      declaredIn.set(shapeOf(name), `${name} in ${file}`);
    }
  return Object.values(files)
    .flat()
    .toSorted((a, b) => (shapeOf(a.name) < shapeOf(b.name) ? -1 : 1));
}

function decoded(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}

export function matchRoute(routes: readonly AnyRoute[], method: string, path: string) {
  const given = `${method} ${path}`.split('/');
  for (const route of routes) {
    const segments = route.name.split('/');
    if (segments.length !== given.length) continue;
    if (!segments.every((segment, at) => segment.startsWith(':') || segment === given[at])) continue;
    const named = segments.flatMap((segment, at) =>
      segment.startsWith(':') ? [[segment.slice(1), decoded(given[at]!)]] : [],
    );
    return { route, params: Object.fromEntries(named) as Record<string, string> };
  }
  return null;
}
