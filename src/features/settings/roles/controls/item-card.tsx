/** What the lists of a page's tabs, actions and figures have in common. */
import type { ReactNode } from 'react';
import type { AccessGrants } from '@/common/access/effective-access';
import { nodeLabel } from '@/common/rules/roles/node-labels';
import { mergeClassNames } from '@/common/ui/class-names';
import { kindOf, parentOf, type PageEntry } from '../model/tree-lookups';

export interface ItemCardProps {
  page: PageEntry;
  grants: AccessGrants;
  editable: boolean;
  /** The keys that the search found. */
  matches?: ReadonlySet<string> | undefined;
  /** It has the page's whole width, so its entries take two columns. */
  wide?: boolean;
}

interface FrameProps {
  title: string;
  empty: string;
  wide: boolean | undefined;
  children: ReactNode[];
}

export const ItemCard = ({ title, empty, wide, children }: FrameProps) => (
  <div role="group" aria-label={title} className="min-w-0 rounded-control border border-line px-3 py-2.5">
    <p className="mb-1 text-xs font-medium text-secondary">{title}</p>
    {children.length === 0 ? (
      <p className="text-sm text-secondary">{empty}</p>
    ) : (
      <ul className={mergeClassNames('grid gap-x-4', wide && '@xl:grid-cols-2')}>{children}</ul>
    )}
  </div>
);

/** The tab that a node sits under; null when it sits on the page itself. */
export function parentTabOf(key: string): string | null {
  const parent = parentOf(key)!;
  return kindOf(parent) === 'tab' ? parent : null;
}

export function labelWithTab(key: string): string {
  const tab = parentTabOf(key);
  return tab ? `${nodeLabel(key)} · en «${nodeLabel(tab)}»` : nodeLabel(key);
}

export const giveScreenFirst = (key: string): string => `Primero dale «${nodeLabel(parentOf(key)!)}»`;
