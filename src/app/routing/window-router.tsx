/** Keeps the path where the window can: in the address's hash in the desktop program, in the path in a browser. */
import type { ReactNode } from 'react';
import { Router } from 'wouter';
import { useLocationProperty } from 'wouter/use-browser-location';
import { navigate } from 'wouter/use-hash-location';
import { isDesktopApp } from '@/common/desktop-app';
import { ROUTES } from '@/common/routing/routes';

type Navigate = typeof navigate;

/** A path without a query must not keep the one of the page before. */
const navigateClean: Navigate = (path, options) => navigate(path.includes('?') ? path : `${path}?`, options);

const currentPath = () => `/${location.hash.replace(/^#?\/?/, '')}`;

function useDeskLocation(): [string, Navigate] {
  return [useLocationProperty(currentPath), navigateClean];
}
useDeskLocation.hrefs = (path: string) => `#${path}`;

const keepsPathInHash = () => location.protocol === 'file:' || isDesktopApp();

/** Loads the window anew, on its first page. */
export function reloadAtHome() {
  history.replaceState(null, '', (keepsPathInHash() ? '#' : '') + ROUTES.HOME);
  location.reload();
}

export const WindowRouter = ({ children }: { children: ReactNode }) =>
  keepsPathInHash() ? <Router hook={useDeskLocation}>{children}</Router> : children;
