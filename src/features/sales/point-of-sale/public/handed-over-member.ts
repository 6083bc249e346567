/** The member whom another screen sent to the till. Kept outside the page, to outlast the trip to open the drawer. */
import { useEffect } from 'react';
import { useLocation } from 'wouter';
import { create } from 'zustand';
import { forgetHandOffs, type PreselectedMember } from '@/common/pos-hand-off';
import { ROUTES } from '@/common/routing/routes';

interface HandedOverMember {
  member: PreselectedMember | null;
  /** As the till last saw it. */
  isDrawerOpen: boolean;
}

export const useHandedOverMember = create<HandedOverMember>(() => ({ member: null, isDrawerOpen: false }));

export const forgetHandedOverMember = (): void => useHandedOverMember.setState({ member: null });

/** Where the till sends a cashier whose drawer isn't open. */
const DRAWER_PAGES: readonly string[] = [ROUTES.SALES.DAY_SALES, ROUTES.CASH_CUT];

/** Mounted by the signed-in frame: forgets the member when the cashier goes anywhere else, or signs out. */
export function HandOffExpiry() {
  const [path] = useLocation();
  useEffect(() => {
    const isOpeningDrawer = DRAWER_PAGES.includes(path) && !useHandedOverMember.getState().isDrawerOpen;
    if (path !== ROUTES.SALES.LIST && !isOpeningDrawer) forgetHandedOverMember();
  }, [path]);
  useEffect(
    () => () => {
      forgetHandedOverMember();
      forgetHandOffs();
    },
    [],
  );
  return null;
}
