/** Renders a screen as the window does: on a real SQLite replica, signed in, with router, query cache and toasts. */
import { type QueryClient, QueryClientProvider } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { expect, onTestFinished } from 'vitest';
import { render, renderHook } from 'vitest-browser-react';
import { Router } from 'wouter';
import { memoryLocation } from 'wouter/memory-location';
import { PageAccessProvider } from '../access-guards/page-access-provider';
import type { AccessGrants } from '../access/effective-access';
import { createQueryClient } from '../create-query-client';
import { PowerSyncProvider } from '../replica/power-sync-provider';
import { isWatched } from '../replica/watched-reads';
import type { AuthState } from '../session/auth-state';
import { Toaster } from '../ui/feedback/toaster';
import { TooltipProvider } from '../ui/overlays/tooltip';
import { signInWith } from './fake-session';
import { openTestReplica, type TestReplica } from './test-replica';
import { TEST_BRANCH_ID, TEST_GYM_ID, type TestRows, type TestTable } from './test-rows';

export interface ScreenOptions {
  /** What the replica holds besides the gym "g1" and its branch "b1". */
  rows?: TestRows;
  /** Tables whose reads fail from the start. */
  unreadable?: readonly TestTable[];
  /** A replica that the test has opened and prepared itself, in place of `rows`. */
  replica?: TestReplica;
  /** The rights of the signed-in user "u1"; by default all. */
  grants?: AccessGrants | 'all';
  /** Anything else in which the session differs; 'untouched' for a test that signs in and out by itself. */
  session?: Partial<AuthState> | 'untouched';
  /** The router's first address. */
  path?: string;
}

/** Fails the test that invalidates a live read: its watch brings the change, so it would only be read twice. */
function forbidNeedlessReads(cache: QueryClient) {
  const needless = new Set<string>();
  cache.getQueryCache().subscribe((event) => {
    if (event.type !== 'updated' || event.action.type !== 'invalidate') return;
    if (event.query.isActive() && isWatched(event.query)) needless.add(event.query.queryHash);
  });
  onTestFinished(() => expect([...needless], 'live reads that were invalidated').toEqual([]));
}

async function prepare({ rows, unreadable = [], grants = 'all', session, path = '/', ...given }: ScreenOptions) {
  const replica = given.replica ?? (await openTestReplica(rows));
  if (unreadable.length > 0) await replica.failReads(...unreadable);
  if (session !== 'untouched')
    signInWith(grants, { currentGymContext: { gymId: TEST_GYM_ID, branchId: TEST_BRANCH_ID, role: null }, ...session });
  const cache = createQueryClient();
  onTestFinished(() => cache.clear());
  forbidNeedlessReads(cache);
  const { hook, searchHook, navigate, history } = memoryLocation({ path, record: true });

  const wrapper = ({ children }: { children: ReactNode }) => (
    <Router hook={hook} searchHook={searchHook}>
      <QueryClientProvider client={cache}>
        <Toaster>
          <PowerSyncProvider adapter={replica.adapter}>
            <TooltipProvider>
              <PageAccessProvider>{children}</PageAccessProvider>
            </TooltipProvider>
          </PowerSyncProvider>
        </Toaster>
      </QueryClientProvider>
    </Router>
  );
  return { wrapper, tools: { replica, cache, navigate, history } };
}

/** Gives the locators of `render`, the `replica`, the query `cache`, and the router's `navigate` and `history`. */
export async function renderScreen(screen: ReactNode, options: ScreenOptions = {}) {
  const { wrapper, tools } = await prepare(options);
  const rendered = await render(screen, { wrapper });
  // As the window's page does, so that lists and menus lie above it.
  rendered.container.classList.add('isolate');
  // Before the session and the replica end, which a mounted screen would react to.
  onTestFinished(rendered.unmount);
  return { ...rendered, ...tools };
}

/** The same for a hook. */
export async function renderScreenHook<Result, Props = undefined>(
  useHook: (props: Props) => Result,
  { initialProps, ...options }: ScreenOptions & { initialProps?: Props } = {},
) {
  const { wrapper, tools } = await prepare(options);
  const rendered = await renderHook((props) => useHook(props as Props), { wrapper, initialProps });
  onTestFinished(rendered.unmount);
  return { ...rendered, ...tools };
}
