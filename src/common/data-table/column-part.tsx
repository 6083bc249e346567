import type { ReactNode } from 'react';

interface ColumnPartProps<Context> {
  /** A column's `cell` or `header`. */
  draw: ReactNode | ((context: Context) => ReactNode);
  context: Context;
}

/**
 * The library would mount a column's function as a component. One that was made anew, as when a colleague adds a position to
 * the filter's choices, would then be another component: an open menu would close, and a focused button lose the focus.
 */
export const ColumnPart = <Context,>({ draw, context }: ColumnPartProps<Context>): ReactNode =>
  typeof draw === 'function' ? draw(context) : draw;
