/** Tells links and buttons which pages the user may open, also in "Ver como". */
import { useMemo, type ReactNode } from 'react';
import { ownAccessState } from '../access/session-access';
import { PageAccessContext, pageAccessOf } from '../routing/page-access';
import { useDrawnAccess } from './use-drawn-access';

export function PageAccessProvider({ children }: { children: ReactNode }) {
  const access = useDrawnAccess((state) => ({ ...ownAccessState(state), preview: state.preview }));
  return <PageAccessContext value={useMemo(() => pageAccessOf(access), [access])}>{children}</PageAccessContext>;
}
