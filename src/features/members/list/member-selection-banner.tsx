/** Above the table while members are being chosen: how many are, and the way to all that match. */
import { useRef } from 'react';
import type { SelectionBannerInfo } from '@/common/data-table/selection-banner';
import { MAX_MEMBERS_PER_BATCH } from '@/common/rules/membership/adjustments';
import { countOf, formatCount } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { CancelButton } from '@/common/ui/controls/cancel-button';
import { bulkSelectionBannerState, type SelectionMode } from './bulk-selection';

/**
 * Shown while nothing is selected, in place of the count. The Record type makes a new selection
 * mode fail to compile until it has a sentence here.
 */
const INVITATIONS: Record<SelectionMode, string> = {
  aviso: 'Elige a los socios que van a recibir el aviso.',
  dias: 'Elige a los socios que van a recibir días.',
};

/**
 * Takes what the table reports about its selection, plus the mode and the way out.
 * bulkSelectionBannerState decides what applies, and this component words it.
 */
export function MemberSelectionBanner(props: SelectionBannerInfo & { mode: SelectionMode; onCancel: () => void }) {
  // selectAll is undefined when the table has no way to select everything that matches; the state
  // is told so in the next step.
  const { selectedCount, rowCount, seleccionarTodoElCriterio: selectAll } = props;
  // The batch limit goes in as well, because the offer to select all and the notice about too many
  // matches depend on it.
  const state = bulkSelectionBannerState(props, selectAll !== undefined, MAX_MEMBERS_PER_BATCH);
  // The first sentence speaks of all that match the filters, so it is used only when the state
  // says they are all marked; otherwise just the number chosen is given.
  const chosen = state.todosMarcados
    ? `Están seleccionados los ${formatCount(selectedCount)} socios que coinciden con los filtros.`
    : `Seleccionaste ${countOf(selectedCount, 'socio', 'socios')}.`;
  // The paragraph has tabIndex -1, so code can focus it although the Tab key skips it.
  const sentence = useRef<HTMLParagraphElement>(null);
  // Focus moves first, while the button is still there, and only then does the selection start.
  // Its promise is not awaited: progress comes back through the resolviendoCriterio prop, which
  // sets the button's loading state and text.
  function selectAllThatMatch() {
    // The button goes away, and the keyboard would start again at the top of the window.
    sentence.current?.focus();
    void selectAll?.();
  }
  return (
    <div className="flex items-center gap-3 border-b border-line bg-accent-soft py-1 pr-3 pl-4">
      <p ref={sentence} role="status" tabIndex={-1} className="shrink-0 font-medium outline-none">
        {selectedCount === 0 ? INVITATIONS[props.mode] : chosen}
      </p>
      {state.ofrecer && (
        <Button variant="neutral" size="small" isLoading={props.resolviendoCriterio} onClick={selectAllThatMatch}>
          {props.resolviendoCriterio ? 'Buscando socios…' : `Seleccionar los ${formatCount(rowCount)} que coinciden`}
        </Button>
      )}
      {state.excedeTope && (
        <p className="text-sm">
          Coinciden {formatCount(rowCount)}: un lote llega a {formatCount(MAX_MEMBERS_PER_BATCH)}. Afina los filtros
          —por ejemplo, la sucursal— para marcarlos de golpe.
        </p>
      )}
      <CancelButton size="small" className="ml-auto" onClick={props.onCancel} />
    </div>
  );
}
