/** The loading, empty and failed states of a table, shown in place of its rows. */
import { CircleAlert, RotateCw } from 'lucide-react';
import type { GuardRequirements } from '../access-guards/guard-requirements';
import { PermissionGuard } from '../access-guards/permission-guard';
import { READ_FAILED_TEXT } from '../async/read';
import { Button } from '../ui/controls/button';
import type { DataState } from '../ui/feedback/data-state';
import { Notice } from '../ui/feedback/notice';
import { Skeleton } from '../ui/feedback/skeleton';

/** What fills an empty list, for whoever may do it; a mere text is for everybody. */
export type FirstStep = string | (GuardRequirements & { text: string });

/**
 * Everything in the object but its text goes to PermissionGuard as the requirements. The null
 * fallback leaves the hint blank for whoever lacks them, while a plain string skips the guard.
 */
function FirstStepText({ step }: { step: FirstStep }) {
  if (typeof step === 'string') return step;
  const { text, ...wanted } = step;
  return (
    <PermissionGuard {...wanted} fallback={null}>
      {text}
    </PermissionGuard>
  );
}

interface StateRowsProps {
  state: DataState<unknown>;
  pageSize: number;
  /** How many columns there are. */
  span: number;
  isSearched: boolean;
  isFiltered: boolean;
  firstStep: FirstStep | undefined;
}

/**
 * The first step appears only when neither search nor filters are set, since otherwise the
 * criteria may be hiding rows. The case with both must come first, or the search hint alone would
 * answer it.
 */
function emptyHint({ isSearched, isFiltered, firstStep }: StateRowsProps) {
  if (isSearched && isFiltered) return 'Busca con menos palabras o quita algún filtro.';
  if (isSearched) return 'Revisa cómo está escrito o busca con menos palabras.';
  if (isFiltered) return 'Cambia los filtros o quita alguno.';
  return firstStep && <FirstStepText step={firstStep} />;
}

/**
 * The table renders this after its rows in every state, so it must give nothing for data. Whatever
 * is not data, loading or empty ends as a failure with a retry button.
 */
export function StateRows(props: StateRowsProps) {
  const { state, pageSize, span } = props;
  if (state.kind === 'data') return null;
  // One placeholder per row of the page: a page size of 10 gives ten lines, about the height of a
  // full page. They stand for no record, so the index serves as key.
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
          <Notice title="Sin resultados" description={emptyHint(props)} />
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
