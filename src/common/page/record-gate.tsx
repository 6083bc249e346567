/** The page of one record: while it is read, and when that failed or found nothing, a page with the way back. */
import { type ReactNode, useState } from 'react';
import type { Read } from '../async/read';
import { DataView } from '../ui/feedback/data-view';
import type { NoticeProps } from '../ui/feedback/notice';
import { Page } from './page';
import { PageHeader } from './page-header';

interface RecordGateProps<T> {
  read: Read<T | null>;
  /** Until the record gives its own. */
  title: string;
  backTo: string;
  backLabel: string;
  /** With its article, as in "No se pudieron leer los datos de la clase". */
  what: string;
  /** When there is no such record. */
  empty: NoticeProps;
  /** For a form: when a later read fails, what was typed stays. */
  keepsForm?: boolean;
  children: (record: T) => ReactNode;
}

export function RecordGate<T>({ read, keepsForm = false, children, ...props }: RecordGateProps<T>) {
  const [last, setLast] = useState(read.data);
  if (read.data && read.data !== last) setLast(read.data);
  const record = read.data ?? (keepsForm && read.error ? last : null);
  if (record) return children(record);
  const { title, backTo, backLabel, what, empty } = props;
  return (
    <Page>
      <PageHeader title={title} backTo={backTo} backLabel={backLabel} />
      <DataView read={read} what={what} empty={empty}>
        {() => null}
      </DataView>
    </Page>
  );
}
