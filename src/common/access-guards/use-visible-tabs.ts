/** The tabs of a screen that the signed-in user may see, and which of them is open. */
import { useEffect, useState } from 'react';
import { useLocation, useSearch } from 'wouter';
import type { AccessKey } from '../access/access-tree';
import { canAccessNode, grantsReachNode } from '../access/session-access';
import { useEditHereGrants } from '../preview/edit-here';
import { useDrawnAccess } from './use-drawn-access';

export interface GuardedTab {
  key: string;
  /** Without one everybody sees the tab. */
  access?: AccessKey;
}

interface Options {
  defaultTab?: string;
  /** The query parameter of the address that names the tab to open. */
  urlParam?: string;
}

const SEPARATOR = '\u0000';
const NONE: ReadonlySet<string> = new Set();

export function useVisibleTabs<Tab extends GuardedTab>(all: readonly Tab[], { defaultTab, urlParam }: Options = {}) {
  // One text instead of a new list each time: the screen is drawn again only when the set really changes.
  const visible = useDrawnAccess((state) =>
    all
      .filter((tab) => !tab.access || canAccessNode(state, tab.access))
      .map((tab) => tab.key)
      .join(SEPARATOR),
  ).split(SEPARATOR);
  const tabs = all.filter((tab) => visible.includes(tab.key));

  const [path, navigate] = useLocation();
  const search = useSearch();
  const [chosen, setActiveTab] = useState<string | null>(null);
  const named = urlParam ? new URLSearchParams(search).get(urlParam) : null;
  const wanted = chosen ?? named ?? defaultTab;
  const activeTab = (tabs.find((tab) => tab.key === wanted) ?? tabs[0])?.key ?? null;

  const isWrongInAddress = named !== null && !tabs.some((tab) => tab.key === named);
  useEffect(() => {
    if (!urlParam || !isWrongInAddress) return;
    const query = new URLSearchParams(search);
    if (activeTab === null) query.delete(urlParam);
    else query.set(urlParam, activeTab);
    navigate(`${path}?${query}`, { replace: true });
  }, [urlParam, isWrongInAddress, activeTab, search, path, navigate]);

  const editedGrants = useEditHereGrants();
  const withheld = editedGrants && tabs.filter(({ access }) => access && !grantsReachNode(editedGrants, access));

  return {
    tabs,
    activeTab,
    setActiveTab,
    /** A role is being edited in its preview. `DynamicTabs`, and a `TabsTrigger` with `access`, show that by themselves. */
    editing: editedGrants !== null,
    /** The keys of the tabs that the edited role would not see. */
    dimmed: withheld ? new Set(withheld.map(({ key }) => key)) : NONE,
  };
}
