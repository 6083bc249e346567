/** The ready-made categories, to pick several at once. */
import { Check, Pencil } from 'lucide-react';
import { createElement, useState } from 'react';
import { normalizarIdentidad } from '@/common/text/identity';
import { matchesSearch } from '@/common/text/search';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Input } from '@/common/ui/fields/input';
import type { CategoryFormValues } from './category-form';
import { CATEGORIAS_SUGERIDAS, type SuggestedCategory } from './category-suggestions';
import { iconNamed } from './public/category-icons';
import { CATEGORY_FILL, estiloDeCategoria } from './public/category-look';

/** A chosen suggestion, perhaps adjusted. */
export interface CategoryDraft extends CategoryFormValues {
  /**
   * Makes the card say 'Editada' in place of the suggestion's description.
   */
  editada: boolean;
}

/** By suggestion key, in the order of choice. */
export type CategorySelection = ReadonlyMap<string, CategoryDraft>;

/**
 * The selection belongs to the parent: this list only shows it and reports presses. Of its own it
 * keeps nothing but the search text.
 */
interface ListaDeCategoriasSugeridasProps {
  seleccion: CategorySelection;
  /** The normalised names of the gym's categories. */
  existentes: ReadonlySet<string>;
  /**
   * Called for choosing and for taking off alike; the parent tells which from whether the key is
   * in its selection.
   */
  onAlternar: (suggestion: SuggestedCategory) => void;
  /**
   * Reachable only from a chosen card, since the pencil is not drawn without a draft.
   */
  onEditar: (suggestion: SuggestedCategory) => void;
  /**
   * Gets no argument, and the search text stays in this component, so the parent is not told which
   * cards are being shown.
   */
  onAlternarTodas: () => void;
  /**
   * Decided by the parent; here it only picks the label of the button.
   */
  todasElegidas: boolean;
  /**
   * Applies to wide screens. Both values start with one column and go to two from the sm
   * breakpoint on; 3, the default, adds a third from lg on.
   */
  columnas?: 2 | 3;
  disabled: boolean;
}

/**
 * Filters the ready-made categories by the search and pairs each one with its draft, if it has
 * been chosen. Hiding a card through the search does not touch the selection, so what was chosen
 * before stays chosen.
 */
export function ListaDeCategoriasSugeridas(props: ListaDeCategoriasSugeridasProps) {
  const { seleccion, existentes, onAlternar, onEditar, onAlternarTodas, todasElegidas, columnas = 3, disabled } = props;
  const [search, setSearch] = useState('');
  // Searches the suggestion's original texts, not the draft's. If 'Bebidas' was chosen and renamed
  // to 'Jugos', it is still found as 'Bebidas' although its card shows the new name.
  const shown = CATEGORIAS_SUGERIDAS.filter(({ name, description }) => matchesSearch([name, description], search));
  return (
    <>
      <div className="flex items-center gap-3">
        <Input
          type="search"
          aria-label="Buscar categoría sugerida"
          placeholder="Buscar: café, toallas, proteína…"
          value={search}
          onChange={({ target }) => setSearch(target.value)}
        />
        <Button variant="neutral" size="small" disabled={disabled} onClick={onAlternarTodas}>
          {todasElegidas ? 'Quitar selección' : 'Seleccionar todas'}
        </Button>
      </div>
      {shown.length === 0 ? (
        <p className="py-8 text-center text-sm text-secondary">Ninguna sugerida coincide. Créala en «Personalizada».</p>
      ) : (
        <ul className={mergeClassNames('grid gap-2 sm:grid-cols-2', columnas === 3 && 'lg:grid-cols-3')}>
          {shown.map((suggestion) => {
            // Undefined means not chosen. A chosen card never counts as owned, even if the gym has
            // a category of that name: owned cards are disabled, and the user could then no longer
            // take the choice back.
            const draft = seleccion.get(suggestion.key);
            return (
              <SuggestionCard
                key={suggestion.key}
                suggestion={suggestion}
                draft={draft}
                isOwned={!draft && existentes.has(normalizarIdentidad(suggestion.name))}
                disabled={disabled}
                onToggle={() => onAlternar(suggestion)}
                onEdit={() => onEditar(suggestion)}
              />
            );
          })}
        </ul>
      )}
    </>
  );
}

/**
 * Draft and isOwned exclude each other, as the list works out the second only where the first is
 * missing. That leaves three states: free, chosen and owned.
 */
interface SuggestionCardProps {
  suggestion: SuggestedCategory;
  draft: CategoryDraft | undefined;
  isOwned: boolean;
  disabled: boolean;
  onToggle: () => void;
  onEdit: () => void;
}

/** The button lies under the card's content, so that the pencil can be a button of its own. */
function SuggestionCard({ suggestion, draft, isOwned, disabled, onToggle, onEdit }: SuggestionCardProps) {
  // The draft wins, so a changed name, icon or colour shows on the card at once. If the icon name
  // is not known, Folder is drawn below.
  const { name, iconUrl, color, colorDark } = draft ?? suggestion;
  // The first that applies is shown. An owned 'Snacks' says 'Ya la tienes', an adjusted draft says
  // 'Editada', and a free or unadjusted one says 'Barras, galletas, frutos secos'.
  const note = isOwned ? 'Ya la tienes' : draft?.editada ? 'Editada' : suggestion.description;
  // The content layer lets pointer events through to the button beneath it, and the pencil turns
  // them on again for itself; otherwise a press on it would toggle the card. The visible texts are
  // hidden from screen readers because the button's label already says the name and the note.
  return (
    <li className="relative">
      <button
        type="button"
        aria-label={`${name}: ${note}`}
        aria-pressed={draft !== undefined}
        disabled={isOwned || disabled}
        onClick={onToggle}
        className="absolute inset-0 rounded-control border border-line enabled:hover:bg-hovered aria-pressed:border-accent-tone aria-pressed:bg-accent-soft"
      />
      <div
        className={mergeClassNames(
          'pointer-events-none relative flex items-center gap-2.5 p-2.5',
          // Only the icon is dimmed: the texts stay readable.
          isOwned && 'text-secondary *:first:opacity-55',
        )}
      >
        <span
          aria-hidden
          style={estiloDeCategoria(color, colorDark)}
          className={`flex size-8 shrink-0 items-center justify-center rounded-[6px] ${CATEGORY_FILL}`}
        >
          {createElement(iconNamed(iconUrl) ?? iconNamed('Folder')!, { size: 16 })}
        </span>
        <span aria-hidden className="min-w-0 flex-1">
          <span className="block truncate font-medium">{name}</span>
          <span className="block truncate text-xs text-secondary">{note}</span>
        </span>
        {draft && (
          <IconButton
            label={`Editar ${name} antes de agregarla`}
            title="Cambiar nombre, ícono o color"
            disabled={disabled}
            className="pointer-events-auto size-7 p-0"
            icon={<Pencil aria-hidden />}
            onClick={onEdit}
          />
        )}
        {!isOwned && (
          <span
            aria-hidden
            className={mergeClassNames(
              'flex size-4.5 shrink-0 items-center justify-center rounded-full border border-line-strong',
              draft && 'border-accent bg-accent text-on-accent',
            )}
          >
            {draft && <Check className="size-3" />}
          </span>
        )}
      </div>
    </li>
  );
}
