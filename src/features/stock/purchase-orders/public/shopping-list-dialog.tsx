/** The shopping list, opened from the stock projections and from the inventory alerts. */
import { lazy, Suspense, useState } from 'react';
import type { ShoppingListDialogProps } from '../shopping-list/shopping-list';

/** Loads with its first opening: reception, which shows the alerts, seldom needs it. */
const ShoppingListDialog = lazy(async () => ({
  default: (await import('../shopping-list/shopping-list')).ShoppingListDialog,
}));

export function ListaDeComprasDialog(props: ShoppingListDialogProps) {
  const [isNeeded, setIsNeeded] = useState(props.open);
  if (props.open && !isNeeded) setIsNeeded(true);
  return (
    isNeeded && (
      <Suspense>
        <ShoppingListDialog {...props} />
      </Suspense>
    )
  );
}
