/** The choice of a category's icon and colours. Pressing what is chosen takes it off. */
import { Folder } from 'lucide-react';
import { createElement, memo } from 'react';
import { type CategoryColours, COLORES_DE_CATEGORIA } from './category-suggestions';
import { CategoryIcon } from './public/category-icon';
import { iconNamed, ICONOS_DE_CATEGORIA } from './public/category-icons';

/**
 * The caller owns the values and gets each change through the callbacks. An empty string coming in
 * means nothing is chosen, while going out the same is said with undefined.
 */
interface CategoryStylePickerProps {
  iconValue: string;
  colorValue: string;
  colorDarkValue: string;
  onIconChange: (name: string | undefined) => void;
  onColorChange: (colours: CategoryColours | undefined) => void;
  disabled?: boolean;
}

/**
 * Background of the large preview while no colour is chosen. It is only shown, never reported to
 * the caller.
 */
const NEUTRAL = '#6b7280';

/**
 * Draws the preview from the current values, then the swatches and the icons. A press changes
 * nothing here: it calls back, and the new look arrives with the next props. The preview paints
 * only the light shade, and an icon name that is empty or unknown falls back to Folder.
 */
export function CategoryStylePicker(props: CategoryStylePickerProps) {
  const { iconValue, colorValue, colorDarkValue, onIconChange, onColorChange, disabled = false } = props;
  return (
    <div className="flex gap-4">
      <div
        aria-hidden
        style={{ backgroundColor: colorValue || NEUTRAL }}
        className="flex size-20 shrink-0 items-center justify-center rounded-control text-white"
      >
        {createElement(iconNamed(iconValue) ?? Folder, { size: 50 })}
      </div>
      <div className="flex min-w-0 flex-1 flex-col gap-2">
        <div role="group" aria-label="Colores">
          <p className="mb-1 text-xs text-secondary">Colores</p>
          <div className="flex flex-wrap gap-1.5">
            {COLORES_DE_CATEGORIA.map((pair) => {
              // Both shades have to match, because one alone can be ambiguous: Yellow and Amber
              // share the dark shade '#fbbf24' and differ only in the light one. A stored pair
              // that is not in the palette leaves every swatch unpressed, though the preview still
              // shows its light colour.
              const isChosen = pair.light === colorValue && pair.dark === colorDarkValue;
              // Serves as tooltip and as accessible name, since the swatch has no text of its own.
              const title = `${pair.name} (Light: ${pair.light}, Dark: ${pair.dark})`;
              return (
                <button
                  key={pair.name}
                  type="button"
                  title={title}
                  aria-label={title}
                  aria-pressed={isChosen}
                  disabled={disabled}
                  onClick={() => onColorChange(isChosen ? undefined : pair)}
                  style={{ backgroundColor: pair.light }}
                  className="size-6 rounded-full aria-pressed:outline-2 aria-pressed:outline-offset-2 aria-pressed:outline-accent-tone"
                />
              );
            })}
          </div>
        </div>
        <div role="group" aria-label="Iconos">
          <p className="mb-1 text-xs text-secondary">Iconos</p>
          <div className="grid max-h-32 grid-cols-[repeat(auto-fill,minmax(2rem,1fr))] gap-1 overflow-y-auto rounded-control border border-line p-1">
            {ICONOS_DE_CATEGORIA.map((name) => (
              <IconButton
                key={name}
                name={name}
                isChosen={name === iconValue}
                disabled={disabled}
                onChoose={onIconChange}
              />
            ))}
          </div>
        </div>
      </div>
    </div>
  );
}

/**
 * The callback takes the name as an argument, so one function can serve all the icons instead of a
 * new closure for each.
 */
interface IconButtonProps {
  name: string;
  isChosen: boolean;
  disabled: boolean;
  onChoose: (name: string | undefined) => void;
}

/**
 * The icon list is long enough to scroll, and memo skips a button whose four props are unchanged.
 * When another icon is chosen, isChosen flips only for the old and the new one; the rest can be
 * skipped as long as the parent passes the same onChoose function as before.
 */
const IconButton = memo(function IconButton({ name, isChosen, disabled, onChoose }: IconButtonProps) {
  return (
    <button
      type="button"
      title={name}
      aria-pressed={isChosen}
      disabled={disabled}
      onClick={() => onChoose(isChosen ? undefined : name)}
      className="flex h-8 items-center justify-center rounded-sm text-secondary hover:bg-hovered hover:text-main aria-pressed:bg-accent-soft aria-pressed:text-accent-tone"
    >
      <CategoryIcon iconName={name} />
    </button>
  );
});
