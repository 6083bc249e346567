/** A card in place of an empty list; while a search is on it says that the search found nothing. */
import type { ReactNode } from 'react';
import { mergeClassNames } from '../class-names';
import { Button } from '../controls/button';

export interface EmptyStateCardProps {
  /**
   * Hidden from screen readers, so the title has to carry the meaning alone.
   */
  icon: ReactNode;
  title: string;
  description: ReactNode;
  /**
   * Stays during a search too: finding nothing changes the heading and the text, but neither the
   * icon nor this button.
   */
  actionButton?: { label: string; onClick: () => void };
  /**
   * Has no effect by itself; `searchQuery` must hold more than spaces as well.
   */
  showWhenSearching?: boolean;
  searchQuery?: string;
  className?: string;
}

export function EmptyStateCard(props: EmptyStateCardProps) {
  const { icon, title, description, actionButton, showWhenSearching = false, searchQuery = '', className } = props;
  // With the flag on, a query of "ana" swaps both texts, while "" or "  " keeps the title and
  // description given.
  const foundNothing = showWhenSearching && searchQuery.trim() !== '';
  return (
    <section
      className={mergeClassNames(
        'flex flex-col items-center gap-2 rounded-card border border-dashed border-line-strong px-6 py-10 text-center',
        className,
      )}
    >
      <span
        aria-hidden
        className="mb-1 flex size-11 items-center justify-center rounded-card bg-recessed text-secondary [&_svg]:size-5"
      >
        {icon}
      </span>
      <h3 className="font-semibold">{foundNothing ? 'No se encontraron resultados' : title}</h3>
      <p className="max-w-md text-sm text-secondary">
        {foundNothing ? 'Intenta con otros términos de búsqueda' : description}
      </p>
      {actionButton && (
        <Button variant="neutral" outline className="mt-2" onClick={actionButton.onClick}>
          {actionButton.label}
        </Button>
      )}
    </section>
  );
}
