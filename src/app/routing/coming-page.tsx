/** Stands for a screen that this version doesn't have yet. */
import { Construction } from 'lucide-react';
import { accessIndex } from '@/common/access/access-tree';
import { routeNodeKey } from '@/common/access/session-access';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { Notice } from '@/common/ui/feedback/notice';

export function ComingPage({ pattern }: { pattern: string }) {
  // A pattern outside the access tree gives null, and a key without a node gives undefined. In
  // both cases the title falls back to the pattern itself, so the header is never left without
  // text.
  const key = routeNodeKey(pattern);
  return (
    <Page>
      <PageHeader title={(key && accessIndex.nodes.get(key)?.def.label) ?? pattern} />
      <Notice icon={<Construction aria-hidden />} title="Esta pantalla llega en una próxima versión." />
    </Page>
  );
}
