/** Stands for a screen that this version doesn't have yet, and leads to those that it has. */
import { Construction } from 'lucide-react';
import { useShallow } from 'zustand/react/shallow';
import { accessIndex } from '@/common/access/access-tree';
import { canOpenRoute, routeNodeKey } from '@/common/access/session-access';
import { PageHeader } from '@/common/page/page-header';
import { Page } from '@/common/page/page';
import { ROUTES } from '@/common/routing/routes';
import { useAuthStore } from '@/common/session/session';
import { Button } from '@/common/ui/button';
import { Notice } from '@/common/ui/notice';

const READY = [
  { path: ROUTES.SALES.LIST, label: 'Punto de Venta' },
  { path: ROUTES.MEMBERS.LIST, label: 'Socios' },
];

export function ComingPage({ pattern }: { pattern: string }) {
  const key = routeNodeKey(pattern);
  const ready = useAuthStore(useShallow((state) => READY.filter(({ path }) => canOpenRoute(state, path))));
  return (
    <Page>
      <PageHeader title={(key && accessIndex.nodes.get(key)?.def.label) ?? pattern} />
      <Notice
        icon={<Construction aria-hidden />}
        title="Esta pantalla llega en una próxima versión."
        description={ready.length > 0 && 'Mientras tanto, sigue en:'}
        action={ready.map(({ path, label }) => (
          <Button key={path} variant="neutral" linkTo={path}>
            {label}
          </Button>
        ))}
      />
    </Page>
  );
}
