/** The ticks and quantities of an open shopping list, following every change of the projection. */
import { useState } from 'react';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import type { RestockSuggestion } from '@/features/inventory/projections/public/restock';
import type { PedidoCreado } from '../records/orders-client';
import {
  type Entrada,
  type Pedidos,
  ordersStillMissing,
  reconciliarSeleccion,
  type SeleccionDeLaLista,
  seleccionPorOmision,
} from './selection';

interface ListState {
  selection: SeleccionDeLaLista;
  /** Products whose tick or quantity the user set. */
  touched: ReadonlySet<string>;
  ordered: Pedidos;
  /** The user worked on the list, and hasn't copied, sent or ordered it since. */
  isUnused: boolean;
}

const follow = (
  { selection, touched, ordered, isUnused }: ListState,
  items: readonly RestockSuggestion[],
): ListState => ({
  isUnused,
  selection: reconciliarSeleccion(selection, items, touched, ordered),
  touched: new Set(items.map(({ id }) => id).filter((id) => touched.has(id))),
  ordered: ordersStillMissing(ordered, items),
});

/** Without a projection, as after a failed read, everything stays as it was. */
export function useListSelection(items: readonly RestockSuggestion[] | undefined) {
  const [seen, setSeen] = useState(items ?? []);
  const [state, setState] = useState<ListState>(() => ({
    selection: seleccionPorOmision(seen),
    touched: new Set(),
    ordered: new Map(),
    isUnused: false,
  }));
  if (items && seen !== items) {
    setSeen(items);
    setState(follow(state, items));
  }

  /** What the user sets. */
  const set = useStableCallback((entries: readonly (readonly [id: string, entry: Entrada])[]) =>
    setState((current) => ({
      ...current,
      selection: new Map([...current.selection, ...entries]),
      touched: new Set([...current.touched, ...entries.map(([id]) => id)]),
      isUnused: true,
    })),
  );

  /** Takes out a product that the user had added. */
  const remove = useStableCallback((id: string) =>
    setState((current) => ({
      ...current,
      selection: new Map([...current.selection].filter(([other]) => other !== id)),
      touched: new Set([...current.touched].filter((other) => other !== id)),
    })),
  );

  const noteOrder = useStableCallback(({ folioLabel, lines }: PedidoCreado) => {
    const ids = lines.flatMap(({ productId }) => productId ?? []);
    setState((current) =>
      follow(
        {
          ...current,
          isUnused: false,
          touched: new Set([...current.touched].filter((id) => !ids.includes(id))),
          ordered: new Map([...current.ordered, ...ids.map((id) => [id, folioLabel] as const)]),
        },
        seen,
      ),
    );
  });

  const noteUse = () => setState((current) => ({ ...current, isUnused: false }));

  return { selection: state.selection, isUnused: state.isUnused, set, remove, noteOrder, noteUse };
}
