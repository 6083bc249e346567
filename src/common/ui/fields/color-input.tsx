/** A colour, "#rrggbb": chosen from the palette, or typed for any other. */
import { useRef, type ComponentProps } from 'react';
import { mergeClassNames } from '../class-names';
import { Popover, PopoverContent, PopoverTrigger } from '../overlays/popover';
import { Input } from './input';

/**
 * Each name is the button's key, tooltip and accessible label at once, so names must be unique.
 * Keep the values in lower case: the pressed mark compares them with `value.toLowerCase()`, so a
 * typed "#DC2626" still marks Rojo.
 */
const PALETTE: Readonly<Record<string, string>> = {
  Rojo: '#dc2626',
  Naranja: '#ea580c',
  Ámbar: '#d97706',
  Amarillo: '#eab308',
  Lima: '#65a30d',
  Verde: '#16a34a',
  Turquesa: '#0d9488',
  Celeste: '#0284c7',
  Azul: '#2563eb',
  Índigo: '#4f46e5',
  Violeta: '#7c3aed',
  Fucsia: '#c026d3',
  Rosa: '#db2777',
  Café: '#78350f',
  Gris: '#6b7280',
  Negro: '#000000',
};

/**
 * Exactly six hex digits in either case: "#16A34A" passes, "#16a" and "green" don't. It only
 * decides whether the trigger is painted.
 */
const isColor = (text: string) => /^#[\da-f]{6}$/i.test(text);

export interface ColorInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> {
  value: string;
  /**
   * Called with a palette colour or with the raw text after each edit, so it also receives
   * unfinished values such as "#16a". Checking them is up to the caller.
   */
  onChange: (color: string) => void;
}

/**
 * `className` styles the frame, while the other props go to the text input. `disabled` also
 * reaches the palette's trigger. `value` and `onChange` follow `rest`, which keeps the input
 * controlled.
 */
export function ColorInput({ value, onChange, className, ...rest }: ColorInputProps) {
  // The palette is anchored to the whole frame and not to the small swatch that opens it.
  const frame = useRef<HTMLDivElement>(null);
  return (
    <div ref={frame} className={mergeClassNames('relative w-full', className)}>
      <Popover>
        <PopoverTrigger
          aria-label="Elegir el color"
          disabled={rest.disabled}
          style={isColor(value) ? { backgroundColor: value } : undefined}
          className="absolute top-2 left-2 size-6 rounded-sm border border-line-strong disabled:opacity-55"
        />
        <PopoverContent aria-label="Colores" anchor={frame} className="grid grid-cols-8 gap-2">
          {Object.entries(PALETTE).map(([name, color]) => (
            <button
              key={name}
              type="button"
              title={name}
              aria-label={name}
              aria-pressed={color === value.toLowerCase()}
              onClick={() => onChange(color)}
              style={{ backgroundColor: color }}
              className="size-6 rounded-full aria-pressed:outline-2 aria-pressed:outline-offset-2 aria-pressed:outline-accent-tone"
            />
          ))}
        </PopoverContent>
      </Popover>
      <Input
        placeholder="#RRGGBB"
        autoComplete="off"
        spellCheck={false}
        {...rest}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        className="pl-10 tabular-nums"
      />
    </div>
  );
}
