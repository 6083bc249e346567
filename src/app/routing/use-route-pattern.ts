import { matchRoute, useLocation, useRouter } from 'wouter';
import { ROUTE_ORDER } from './route-order';

/** The pattern of the route being shown, as "/members/:id"; the address itself when no route takes it. */
export function useRoutePattern(): string {
  const { parser } = useRouter();
  const [address] = useLocation();
  return ROUTE_ORDER.find(({ path }) => matchRoute(parser, path, address)[0])?.path ?? address;
}
