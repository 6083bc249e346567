/** The shape of a page while it isn't decided yet whether it may show. */
import { Page } from '@/common/page/page';
import { Card } from '@/common/ui/display/card';
import { Skeleton } from '@/common/ui/feedback/skeleton';

interface PageSkeletonProps {
  /**
   * Left out of the markup when not given, as for the fallback of a page whose code is still
   * loading.
   */
  id?: string;
  /** For screen readers. */
  text: string;
}

/**
 * The grey shapes have no text, so the hidden line is what a screen reader announces.
 */
export const PageSkeleton = ({ id, text }: PageSkeletonProps) => (
  <div id={id} role="status" aria-busy aria-live="polite" className="flex flex-1 flex-col">
    <span className="sr-only">{text}</span>
    <Page>
      <div className="mb-1 flex h-12 flex-col justify-center gap-2.5 px-1">
        <Skeleton className="h-4 w-44" />
        <Skeleton className="w-72" />
      </div>
      <div className="flex gap-3">
        {[0, 1, 2].map((card) => (
          <Card key={card} className="h-28 flex-1 justify-center gap-3 px-4">
            <Skeleton className="w-24" />
            <Skeleton className="h-5 w-32" />
          </Card>
        ))}
      </div>
      <Card className="min-h-80 flex-1" />
    </Page>
  </div>
);

/**
 * Shown by the frame while rows are awaited and by the guard while the session is. The frame puts
 * it in place of the pages, so the two don't put the same id in the document at once.
 */
export const SessionLoadingScreen = () => <PageSkeleton id="pantalla-cargando-sesion" text="Cargando tu sesión…" />;
