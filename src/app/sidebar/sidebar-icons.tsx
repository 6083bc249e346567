/** The pictures of the sidebar's top entries. */
import {
  CalendarDays,
  ConciergeBell,
  CreditCard,
  HandHelping,
  LayoutGrid,
  Music,
  Settings2,
  Users,
  type LucideIcon,
} from 'lucide-react';
import { ROUTES } from '@/common/routing/routes';

/**
 * Keys are whole paths, compared exactly, so a changed address needs no edit here except for the
 * administration, which is spelled out.
 */
const ICONS: Readonly<Record<string, LucideIcon>> = {
  [ROUTES.RECEPTION]: ConciergeBell,
  [ROUTES.LOANS]: HandHelping,
  [ROUTES.MEMBERS.LIST]: Users,
  [ROUTES.SALES.LIST]: CreditCard,
  [ROUTES.CLASSES.LIST]: CalendarDays,
  [ROUTES.JUKEBOX]: Music,
  '/admin': Settings2,
};

/**
 * A path without a picture, such as one below `/admin`, gets the grid.
 */
export function SidebarIcon({ path }: { path: string }) {
  const Icon = ICONS[path] ?? LayoutGrid;
  return <Icon aria-hidden className="size-4 shrink-0" strokeWidth={1.75} />;
}
