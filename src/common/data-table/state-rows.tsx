/** The loading, empty and failed states of a table, shown in place of its rows. */
import { CircleAlert, RotateCw } from 'lucide-react';
import { READ_FAILED_TEXT } from '../async/read';
import { Button } from '../ui/controls/button';
import type { DataState } from '../ui/feedback/data-state';
import { Notice } from '../ui/feedback/notice';
import { Skeleton } from '../ui/feedback/skeleton';

interface StateRowsProps {
  state: DataState<unknown>;
  pageSize: number;
  /** How many columns there are. */
  span: number;
  isSearched: boolean;
}

export function StateRows({ state, pageSize, span, isSearched }: StateRowsProps) {
  if (state.kind === 'data') return null;
  if (state.kind === 'loading')
    return Array.from({ length: pageSize }, (_, row) => (
      <tr key={row} aria-hidden className="h-9">
        <td colSpan={span} className="px-4">
          <Skeleton />
        </td>
      </tr>
    ));
  return (
    <tr>
      <td colSpan={span}>
        {state.kind === 'empty' ? (
          <Notice
            title="Sin resultados"
            description={isSearched && 'Revisa cómo está escrito o busca con menos palabras.'}
          />
        ) : (
          <Notice
            icon={<CircleAlert aria-hidden className="text-danger!" />}
            title="No se pudieron cargar los datos"
            description={state.message || READ_FAILED_TEXT}
            action={
              <Button
                variant="neutral"
                size="small"
                disabled={state.retrying}
                icon={<RotateCw aria-hidden className={state.retrying ? 'animate-spin' : undefined} />}
                onClick={state.retry}
              >
                Reintentar
              </Button>
            }
          />
        )}
      </td>
    </tr>
  );
}
