import { useLocation } from 'wouter';
import { routePatternOf } from '@/common/routing/route-order';

/** The pattern of the route being shown, as "/members/:id"; the address itself when no route takes it. */
export const useRoutePattern = (): string => routePatternOf(useLocation()[0]);
