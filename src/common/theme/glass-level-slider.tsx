/** A transparency level inside a menu: moving it applies at once and never closes the menu. */
import { Menu } from '@base-ui/react/menu';
import { sliderLook } from '../ui/fields/slider';

interface GlassLevelSliderProps {
  id: string;
  etiqueta?: string;
  value: number;
  onChange: (value: number) => void;
}

export function GlassLevelSlider({ id, etiqueta, value, onChange }: GlassLevelSliderProps) {
  const text = `${value} %`;
  return (
    <div className="px-2 pb-2 text-sm">
      {etiqueta && (
        <label htmlFor={id} className="text-secondary">
          {etiqueta}
        </label>
      )}
      <div className="flex items-center gap-2">
        <Menu.Item
          closeOnClick={false}
          nativeButton={false}
          render={
            <input
              {...sliderLook(value, 0, 100)}
              id={id}
              type="range"
              // oxlint-disable-next-line jsx-a11y/no-redundant-roles -- else the menu makes it a menu item
              role="slider"
              min={0}
              max={100}
              step={5}
              value={value}
              aria-label={etiqueta ?? 'Transparencia'}
              aria-valuenow={value}
              aria-valuetext={text}
              onChange={(event) => onChange(event.target.valueAsNumber)}
              // The menu moves between its entries with the same keys that move the slider.
              onKeyDown={(event) => {
                if (event.key === 'ArrowLeft' || event.key === 'ArrowRight') event.stopPropagation();
              }}
            />
          }
        />
        <output htmlFor={id} className="w-10 shrink-0 text-right text-xs text-secondary tabular-nums">
          {text}
        </output>
      </div>
    </div>
  );
}
