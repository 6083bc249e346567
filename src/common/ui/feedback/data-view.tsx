/** Shows a read in its state: a skeleton, what failed and why, what is missing, or the data. */
import { CircleAlert, Inbox, RotateCw } from 'lucide-react';
import type { ReactNode } from 'react';
import { type Read, READ_FAILED_TEXT } from '../../async/read';
import { mergeClassNames } from '../class-names';
import { Button } from '../controls/button';
import { dataStateOf } from './data-state';
import { Notice, type NoticeProps } from './notice';
import { SkeletonLines } from './skeleton';

interface FailedNoticeProps {
  /** What could not be read: "los gastos". */
  what?: string;
  /** In place of the sentence made from `what`. */
  title?: string;
  message?: string;
  retry?: (() => void) | undefined;
  retrying?: boolean;
  className?: string;
}

export const FailedNotice = ({
  what = 'los datos',
  title = `No se ${/^(el|la) /.test(what) ? 'pudo' : 'pudieron'} leer ${what}`,
  message,
  retry,
  retrying = false,
  className,
}: FailedNoticeProps) => (
  <div role="alert" className="flex flex-1">
    <Notice
      className={className}
      icon={<CircleAlert aria-hidden className="text-danger!" />}
      title={title}
      description={message || READ_FAILED_TEXT}
      action={
        retry && (
          <Button
            variant="neutral"
            size="small"
            disabled={retrying}
            onClick={retry}
            icon={retrying && <RotateCw aria-hidden className="animate-spin" />}
          >
            Reintentar
          </Button>
        )
      }
    />
  </div>
);

export const EmptyNotice = ({ icon = <Inbox aria-hidden />, ...rest }: NoticeProps) => <Notice icon={icon} {...rest} />;

interface DataViewProps<T> {
  read: Read<T>;
  /** By default null and a list without rows are empty. */
  isEmpty?: (data: NonNullable<T>) => boolean;
  /** What is read, with its article, as in "No se pudieron leer los gastos". */
  what?: string;
  /** The shape of what is coming. */
  loading?: ReactNode;
  /** What is missing and what to do. */
  empty: NoticeProps | ReactNode;
  className?: string;
  children: (data: NonNullable<T>) => ReactNode;
}

const isNotice = (empty: NoticeProps | ReactNode): empty is NoticeProps =>
  typeof empty === 'object' && empty !== null && 'title' in empty;

export function DataView<T>({ read, isEmpty, what, loading, empty, className, children }: DataViewProps<T>) {
  const state = dataStateOf(read, isEmpty);
  if (state.kind === 'data') return children(state.data);
  return (
    <div
      aria-busy={state.kind === 'loading' || undefined}
      className={mergeClassNames('flex min-h-0 flex-1 flex-col', className)}
    >
      {state.kind === 'loading' && (
        <>
          <span className="sr-only">Cargando…</span>
          {loading ?? <SkeletonLines />}
        </>
      )}
      {state.kind === 'failed' && <FailedNotice what={what} {...state} />}
      {state.kind === 'empty' && (isNotice(empty) ? <EmptyNotice {...empty} /> : empty)}
    </div>
  );
}
