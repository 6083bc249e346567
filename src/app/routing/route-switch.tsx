/** Shows the page of the current path. */
import { Suspense } from 'react';
import { Route, Switch, useLocation } from 'wouter';
import { RouteGuard } from './route-guard';
import { ROUTE_TABLE, type RouteEntry } from './route-table';
import { PageSkeleton } from './session-loading-screen';

export function RouteSwitch() {
  const [path] = useLocation();
  return (
    <Switch>
      {ROUTE_TABLE.map((entry) => (
        <Route key={entry.path} path={entry.path}>
          {/* By address, so that nothing typed on one member's page is still there on the next one's. */}
          {(params) => <GuardedPage key={path} entry={entry} params={params} />}
        </Route>
      ))}
      <Route>404, Sorry the page {path} does not exist!</Route>
    </Switch>
  );
}

const GuardedPage = ({ entry: { path, Page, requiresDesktop }, params }: { entry: RouteEntry; params: object }) => (
  <RouteGuard path={path} requiresDesktop={requiresDesktop}>
    <Suspense fallback={<PageSkeleton text="Loading..." />}>
      <Page {...params} />
    </Suspense>
  </RouteGuard>
);
