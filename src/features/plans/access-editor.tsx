/** The classes or appointments that a plan includes, by type and with a monthly limit each. */
import { X } from 'lucide-react';
import { useRef } from 'react';
import { CLASS_TYPE_LABELS, SPECIALTY_TYPE_LABELS } from '@/common/rules/classes/type-labels';
import { labelOf } from '@/common/text/codes';
import { IconButton } from '@/common/ui/controls/icon-button';
import { ErrorLine } from '@/common/ui/fields/error-line';
import { Input } from '@/common/ui/fields/input';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { LabeledSwitch } from '@/common/ui/fields/labeled-switch';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { type AccessLimit, isInvalidMonthlyLimit } from './plan-form';
import type { IncludedClassType, IncludedSpecialtyType } from './public/membership-plans';

/**
 * `defaultLimit` isn't the limit of a newly added type, which starts as unlimited; it is what a
 * row gets when its "Ilimitado" is unticked.
 */
const CLASSES = {
  label: 'Acceso a Clases Grupales',
  help: 'Configura los tipos de clases y límites mensuales',
  typeLabels: CLASS_TYPE_LABELS,
  add: '+ Agregar tipo de clase',
  defaultLimit: 10,
  whenEmpty: 'Agrega tipos de clases para configurar el acceso. Sin tipos, ninguna clase está incluida.',
  whenComplete: 'Todos los tipos de clases han sido agregados',
};

/**
 * Takes its shape from CLASSES but widens the labels to any string keys, so that the labels of the
 * specialties fit too and one editor serves both.
 */
type AccessKind = Omit<typeof CLASSES, 'typeLabels'> & { typeLabels: Readonly<Record<string, string>> };

const APPOINTMENTS: AccessKind = {
  label: 'Acceso a Citas con Especialistas',
  help: 'Configura los tipos de especialistas y límites mensuales',
  typeLabels: SPECIALTY_TYPE_LABELS,
  add: '+ Agregar tipo de especialista',
  defaultLimit: 2,
  whenEmpty: 'Agrega al menos un tipo de especialista',
  whenComplete: 'Todos los tipos de especialistas han sido agregados',
};

/**
 * The parent holds the switch and the list. `onConfigsChange` gets the whole new list, never a
 * single row, and the given one is not mutated.
 */
interface EditorProps<Type> {
  enabled: boolean;
  onEnabledChange: (enabled: boolean) => void;
  configs: readonly AccessLimit<Type>[];
  onConfigsChange: (configs: AccessLimit<Type>[]) => void;
}

export const ClassAccessEditor = (props: EditorProps<IncludedClassType>) => <AccessEditor {...props} kind={CLASSES} />;

export const AppointmentAccessEditor = (props: EditorProps<IncludedSpecialtyType>) => (
  <AccessEditor {...props} kind={APPOINTMENTS} />
);

/**
 * Holds no state of its own: each change goes up through the props and comes back as new ones. The
 * panel with the rows exists only while the access is enabled.
 */
function AccessEditor<Type extends string>(props: EditorProps<Type> & { kind: AccessKind }) {
  const { kind, enabled, configs, onConfigsChange } = props;
  // Focusable by code alone, through its tabIndex of -1, to receive the focus when a row goes
  // away.
  const panel = useRef<HTMLDivElement>(null);
  // A type that has a row is no longer offered. This keeps types unique, which the rows rely on,
  // as the type is their React key.
  const remaining = (Object.keys(kind.typeLabels) as Type[]).filter(
    (type) => !configs.some((row) => row.type === type),
  );

  return (
    <div className="col-span-full">
      <LabeledSwitch
        label={kind.label}
        help={kind.help}
        checked={enabled}
        onCheckedChange={(next) => {
          // Two calls in a row on the parent, so its handlers must not overwrite each other's
          // change with an older copy of the form.
          props.onEnabledChange(next);
          // Switching off drops the rows, so no limits stay behind for an access that the plan
          // lacks. Switching on again starts with an empty list.
          if (!next) onConfigsChange([]);
        }}
      />
      {enabled && (
        <div
          ref={panel}
          role="group"
          aria-label={kind.label}
          tabIndex={-1}
          className="mb-1 flex flex-col gap-2 rounded-control bg-recessed p-3 outline-none"
        >
          {configs.map((row) => (
            <LimitRow
              key={row.type}
              label={labelOf(kind.typeLabels, row.type)}
              row={row}
              defaultLimit={kind.defaultLimit}
              onChange={(monthlyLimit) =>
                onConfigsChange(configs.map((other) => (other === row ? { ...row, monthlyLimit } : other)))
              }
              onRemove={() => {
                // The pressed button vanishes with its row, and the focus would fall back to the
                // page's body. Moving it to the panel first keeps keyboard users in place.
                panel.current?.focus();
                onConfigsChange(configs.filter((other) => other !== row));
              }}
            />
          ))}
          {remaining.length > 0 && (
            <SelectField
              aria-label={kind.add}
              placeholder={kind.add}
              value=""
              className="h-8"
              onValueChange={(type) => onConfigsChange([...configs, { type: type as Type, monthlyLimit: null }])}
            >
              {remaining.map((type) => (
                <SelectItem key={type} value={type}>
                  {kind.typeLabels[type]}
                </SelectItem>
              ))}
            </SelectField>
          )}
          <p className="text-xs text-secondary empty:hidden">
            {configs.length === 0 && kind.whenEmpty}
            {remaining.length === 0 && kind.whenComplete}
          </p>
        </div>
      )}
    </div>
  );
}

/**
 * The row knows nothing of the list: it reports a new limit or its removal, and AccessEditor finds
 * the row to change by object identity.
 */
interface LimitRowProps {
  label: string;
  row: AccessLimit<string>;
  defaultLimit: number;
  /**
   * Null means unlimited; 0 means that nothing valid has been typed yet.
   */
  onChange: (monthlyLimit: number | null) => void;
  onRemove: () => void;
}

/**
 * The field takes digits only: "12a" fails the pattern, `onChange` isn't called and the old value
 * stays. An emptied field gives Number('') = 0, which is drawn as blank again rather than as "0".
 * With four characters at most, the highest limit is 9999.
 */
function LimitRow({ label, row, defaultLimit, onChange, onRemove }: LimitRowProps) {
  // Compared with null and not by truthiness, since a 0 must leave the field enabled for typing.
  // Ticking the box sends null; unticking it sends the default, 10 for classes and 2 for
  // appointments.
  const isUnlimited = row.monthlyLimit === null;
  const isInvalid = isInvalidMonthlyLimit(row);
  return (
    <div role="group" aria-label={label}>
      <div className="grid grid-cols-[1fr_5rem_auto_6rem_auto] items-center gap-2">
        <span className="truncate font-medium">{label}</span>
        <Input
          aria-label={`Límite mensual de ${label}`}
          aria-invalid={isInvalid || undefined}
          inputMode="numeric"
          maxLength={4}
          placeholder="∞"
          className="h-8 text-right tabular-nums"
          disabled={isUnlimited}
          value={row.monthlyLimit || ''}
          onChange={({ target }) => /^\d*$/.test(target.value) && onChange(Number(target.value))}
        />
        <span className="mr-2 text-secondary">/mes</span>
        <LabeledCheckbox
          label="Ilimitado"
          checked={isUnlimited}
          onCheckedChange={(checked) => onChange(checked ? null : defaultLimit)}
        />
        <IconButton label={`Quitar ${label}`} icon={<X aria-hidden />} onClick={onRemove} />
      </div>
      {isInvalid && <ErrorLine>Ingresa un límite mayor a 0 o marca como ilimitado</ErrorLine>}
    </div>
  );
}
