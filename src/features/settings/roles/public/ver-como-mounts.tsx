/** What the signed-in frame mounts for "Ver como". The code comes with the role editor, not with the start script. */
import { Suspense } from 'react';
import { useEditHereActive } from '@/common/preview/edit-here';
import { useAuthStore } from '@/common/session/session';
import { LazyEditHerePanel, LazyVerComoStrip } from '../preview/lazy-preview';

/** Above every page. */
export function VerComoStrip() {
  const isPreviewing = useAuthStore(({ preview }) => preview !== null);
  return <Suspense>{isPreviewing && <LazyVerComoStrip />}</Suspense>;
}

/** Beside the content column. `routePattern` is that of the page being shown. */
export function EditHerePanel({ routePattern }: { routePattern: string }) {
  return <Suspense>{useEditHereActive() && <LazyEditHerePanel routePattern={routePattern} />}</Suspense>;
}
