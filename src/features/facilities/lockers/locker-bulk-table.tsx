/** The branch's lockers as a list in which many can be changed or deleted at once. */
import { Pencil, Trash2 } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { fromCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { factOf, labelOf } from '@/common/text/codes';
import { matchesSearch } from '@/common/text/search';
import { Button } from '@/common/ui/controls/button';
import { Card, CardDescription, CardFooter, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { Notice } from '@/common/ui/feedback/notice';
import { Input } from '@/common/ui/fields/input';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { toggleInList } from '@/common/ui/lists/filter-criteria';
import { type VirtualColumn, VirtualTable } from '@/common/ui/lists/virtual-table';
import { DeletionDialog } from '@/common/ui/overlays/deletion-dialog';
import { LOCKER_SIZES } from '@main/powersync/tables/enums';
import type { BranchLocker } from './locker-display';
import { LOCKER_SIZE_OPTIONS, LOCKER_STATUS_LABELS, SETTABLE_STATUSES, sizeLabel } from './locker-texts';
import { useBulkDeleteLockers, useBulkUpdateLockers } from './use-locker-changes';

/**
 * Typed over the status union, so a new status does not compile until it has a tone here.
 */
const TONES: Readonly<Record<BranchLocker['status'], StatusTone>> = {
  AVAILABLE: 'ok',
  RESERVED: 'warning',
  OCCUPIED: 'accent',
  MAINTENANCE: 'off',
};

/** Somebody uses it, or is about to. */
const isBlocked = ({ status }: BranchLocker) => status === 'OCCUPIED' || status === 'RESERVED';

/**
 * Kept outside the component, so the table gets the same array on each render.
 */
const COLUMNS: VirtualColumn<BranchLocker>[] = [
  { id: 'number', header: 'Número', className: 'font-medium', cell: ({ number }) => number },
  { id: 'size', header: 'Tamaño', cell: ({ size }) => sizeLabel(size) },
  {
    id: 'status',
    header: 'Estado',
    // Falls back to the muted tone when the lookup finds none for the status. The added word tells
    // the user why a marked row is left out of the changes; it uses the same test that keeps the
    // row out.
    cell: (locker) => (
      <Status tone={factOf(TONES, locker.status) ?? 'off'} tinted={false}>
        {labelOf(LOCKER_STATUS_LABELS, locker.status)}
        {isBlocked(locker) && ' (bloqueado)'}
      </Status>
    ),
  },
  {
    id: 'price',
    header: 'Precio Mensual',
    align: 'right',
    // Null means no price and shows a dash; 0 is a price and is formatted.
    cell: ({ monthlyRentalPrice }) => (monthlyRentalPrice === null ? '-' : formatMoney(monthlyRentalPrice)),
  },
];

const idOf = ({ id }: BranchLocker) => id;

/**
 * Stands for "no filter" in both selects. It must differ from the sizes and statuses, because the
 * filter compares against it before it looks at the locker.
 */
const ALL = 'all';

interface ChoiceProps {
  label: string;
  value: string;
  onChange: (value: string) => void;
  all: string;
  /**
   * Pairs of stored value and shown text, the same shape that optionsOf takes, so SIZES serves the
   * filter as well as the edit dialog.
   */
  options: readonly (readonly [value: string, label: string])[];
}

/**
 * A select for one filter, with the entry that turns the filter off placed first. It keeps no
 * state of its own.
 */
const Choice = ({ label, value, onChange, all, options }: ChoiceProps) => (
  <SelectField aria-label={label} value={value} onValueChange={onChange} className="h-9 w-40">
    <SelectItem value={ALL}>{all}</SelectItem>
    {options.map(([option, text]) => (
      <SelectItem key={option} value={option}>
        {text}
      </SelectItem>
    ))}
  </SelectField>
);

const SIZES = LOCKER_SIZE_OPTIONS.map(({ size, label }) => [size, label] as const);
/**
 * The filter offers each labelled status, while the edit dialog offers only those in
 * SETTABLE_STATUSES.
 */
const STATUSES = Object.entries(LOCKER_STATUS_LABELS);

/**
 * Narrows the lockers step by step: the filters give visible, the marks among those give selected,
 * and the ones not in use give eligible, whose ids go to the dialogs. Only marked is stored; the
 * other lists are worked out on render, so they follow when a locker changes status or disappears.
 * Say A-1, B-1 and an occupied B-2 are all marked and the search is "b-": two are selected, B-1 is
 * eligible and one is blocked.
 */
export function LockerBulkTable({ lockers }: { lockers: readonly BranchLocker[] }) {
  const [search, setSearch] = useState('');
  const [size, setSize] = useState(ALL);
  const [status, setStatus] = useState(ALL);
  /** Also of lockers that the filters hide at the moment. */
  const [marked, setMarked] = useState<ReadonlySet<string>>(new Set());
  // A single value for both dialogs, so they cannot be open together.
  const [dialog, setDialog] = useState<'edit' | 'delete' | null>(null);

  // Remembered because marking a row or opening a dialog renders again without changing which
  // lockers pass the filters.
  const visible = useMemo(
    () =>
      lockers.filter(
        (locker) =>
          matchesSearch(locker.number, search) &&
          (size === ALL || locker.size === size) &&
          (status === ALL || locker.status === status),
      ),
    [lockers, search, size, status],
  );
  // Starts from what is in sight, so a marked locker that a filter hides is neither counted nor
  // changed, yet is selected again when the filter is lifted.
  const selected = visible.filter(({ id }) => marked.has(id));
  // Blocked lockers can be marked, but their ids stop here. Both dialogs work on this list, and
  // the buttons are disabled when it is empty.
  const eligible = selected.filter((locker) => !isBlocked(locker)).map(idOf);
  const blocked = selected.length - eligible.length;
  // The first test is needed because with nothing in sight 0 equals 0, and the checkbox would be
  // ticked over an empty list.
  const isAllSelected = visible.length > 0 && selected.length === visible.length;

  // Marks what is in sight, or unmarks it when all of it is marked already; a partly marked list
  // is filled up first. With a and b marked and b and c in sight, one click gives a, b and c, and
  // the next leaves a.
  const toggleAll = () => {
    // The marks of hidden lockers, carried over in both directions. Without them a click under a
    // filter would lose the rest of the selection.
    const others = [...marked].filter((id) => !visible.some((locker) => locker.id === id));
    setMarked(new Set(isAllSelected ? others : [...others, ...visible.map(idOf)]));
  };
  // Shared by both dialogs. Once a change is done, the marks are dropped as a whole, those of
  // hidden and blocked lockers included.
  const actions = { ids: eligible, blocked, onDone: () => setMarked(new Set()) };
  const dialogProps = (name: 'edit' | 'delete') => ({
    open: dialog === name,
    onOpenChange: (open: boolean) => setDialog(open ? name : null),
  });

  return (
    <Card className="min-h-80 flex-1 overflow-hidden">
      <CardHeader className="items-center pb-3">
        <div className="flex-1">
          <CardTitle>Gestión de Casilleros</CardTitle>
          <CardDescription>Edita o elimina múltiples casilleros a la vez</CardDescription>
        </div>
        {selected.length > 0 && (
          <>
            <span className="text-sm text-secondary">
              {selected.length} seleccionado{selected.length === 1 ? '' : 's'}
            </span>
            <PermissionGuard access="resources.locker_config.bulk_edit">
              <Button
                variant="neutral"
                outline
                icon={<Pencil aria-hidden />}
                disabled={eligible.length === 0}
                onClick={() => setDialog('edit')}
              >
                Editar
              </Button>
            </PermissionGuard>
            <PermissionGuard access="resources.locker_config.bulk_delete">
              <Button
                variant="danger"
                outline
                icon={<Trash2 aria-hidden />}
                disabled={eligible.length === 0}
                onClick={() => setDialog('delete')}
              >
                Eliminar
              </Button>
            </PermissionGuard>
          </>
        )}
      </CardHeader>
      <div className="flex flex-wrap items-center gap-2 border-y border-line px-3 py-2">
        <div className="mr-2">
          <LabeledCheckbox
            label="Todos"
            checked={isAllSelected || (selected.length > 0 && 'indeterminate')}
            onCheckedChange={toggleAll}
            disabled={visible.length === 0}
          />
        </div>
        <Input
          type="search"
          aria-label="Buscar por número"
          placeholder="Buscar por número..."
          className="h-9 w-56"
          value={search}
          onChange={({ target }) => setSearch(target.value)}
        />
        <Choice label="Tamaño" value={size} onChange={setSize} all="Todos tamaños" options={SIZES} />
        <Choice label="Estado" value={status} onChange={setStatus} all="Todos estados" options={STATUSES} />
      </div>
      {visible.length === 0 ? (
        <Notice
          title="No se encontraron casilleros"
          description={lockers.length === 0 && 'Crea los primeros con «Crear en Lote» o «Nuevo Casillero».'}
        />
      ) : (
        <VirtualTable
          label="Casilleros"
          columns={COLUMNS}
          rows={visible}
          rowId={idOf}
          selected={marked}
          onToggle={({ id }) => setMarked((before) => new Set(toggleInList([...before], id)))}
        />
      )}
      <CardFooter>
        Mostrando {visible.length} de {lockers.length} casilleros
      </CardFooter>
      <BulkEditDialog {...actions} {...dialogProps('edit')} />
      <BulkDeleteDialog {...actions} {...dialogProps('delete')} />
    </Card>
  );
}

interface BulkDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Those that may be changed. */
  ids: string[];
  /** How many of the selected ones may not. */
  blocked: number;
  /**
   * To be run after a success only, since it clears the selection that a retry would need.
   */
  onDone: () => void;
}

/**
 * The select value for "leave as it is". save leaves such a field out of the request, so this word
 * is not sent as a size or status.
 */
const KEEP = 'keep';

/**
 * Each field has a value that means no change: KEEP for the two selects, null for the price. A
 * price of 0 is therefore a real change.
 */
const editSchema = z.object({
  size: z.enum([KEEP, ...LOCKER_SIZES]),
  status: z.enum([KEEP, ...SETTABLE_STATUSES]),
  price: z.number().nullable(),
});
type EditValues = z.infer<typeof editSchema>;

/**
 * Puts the "no change" entry before the given options, so a choice can be taken back.
 */
const optionsOf = (options: readonly (readonly [value: string, label: string])[]) =>
  [[KEEP, 'Sin cambios'] as const, ...options].map(([value, label]) => (
    <SelectItem key={value} value={value}>
      {label}
    </SelectItem>
  ));

/**
 * Applies the chosen changes to the ids it is given. Those come from the table's current
 * selection, so the title and the request follow the same list.
 */
function BulkEditDialog({ open, onOpenChange, ids, blocked, onDone }: BulkDialogProps) {
  const form = useZodForm(editSchema, { size: KEEP, status: KEEP, price: null });
  const { control } = form;
  const { size, status, price } = useWatch({ control }) as EditValues;
  const updating = useBulkUpdateLockers();
  // Blocks the submit while the request would carry no change.
  const changesNothing = size === KEEP && status === KEEP && price === null;

  async function save(values: EditValues) {
    // Holds only the fields that were changed, because spreading false adds nothing. With both
    // selects on KEEP and a price of 0 it is { monthlyRentalPrice: 0 }; a plain truth test on the
    // price would have lost that 0. fromCents converts the form's amount before it is sent.
    const updates = {
      ...(values.size !== KEEP && { size: values.size }),
      ...(values.status !== KEEP && { status: values.status }),
      ...(values.price !== null && { monthlyRentalPrice: fromCents(values.price) }),
    };
    try {
      await updating.mutateAsync({ ids, updates });
      // The return value reports the outcome to the form dialog. Clearing the marks is left to
      // onSaved, so it is not done here.
      return true;
    } catch {
      // The error ends here and becomes a plain "not saved", with the selection untouched by this
      // function.
      return false;
    }
  }

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      keepValues
      title={`Editar ${ids.length} Casillero(s)`}
      description="Los cambios se aplicarán a todos los casilleros seleccionados"
      submitLabel="Aplicar Cambios"
      disabledReason={changesNothing ? 'Elige qué cambiar' : updating.reason}
      onSubmit={save}
      onSaved={onDone}
    >
      <FormField control={control} name="size" label="Cambiar Tamaño (opcional)">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange}>
            {optionsOf(SIZES)}
          </SelectField>
        )}
      </FormField>
      <FormField control={control} name="status" label="Cambiar Estado (opcional)">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange}>
            {optionsOf(SETTABLE_STATUSES.map((one) => [one, LOCKER_STATUS_LABELS[one]]))}
          </SelectField>
        )}
      </FormField>
      <PermissionGuard accion="precioDeCasillero">
        <FormField control={control} name="price" label="Precio Mensual (opcional)">
          {(field) => <MoneyInput {...field} placeholder="Sin cambios" />}
        </FormField>
      </PermissionGuard>
      {blocked > 0 && (
        <p className="col-span-2 pb-3 text-sm text-warning">
          {blocked} casillero(s) ocupado(s)/reservado(s) no se modificarán
        </p>
      )}
    </FormDialog>
  );
}

/**
 * Asks before deleting the eligible ids, and says how many of the selected lockers stay because
 * they are in use.
 */
function BulkDeleteDialog({ open, onOpenChange, ids, blocked, onDone }: BulkDialogProps) {
  const deleting = useBulkDeleteLockers();
  return (
    <DeletionDialog
      open={open}
      onOpenChange={onOpenChange}
      title={`Eliminar ${ids.length} Casillero(s)`}
      description="¿Está seguro que desea eliminar los casilleros seleccionados? Esta acción no se puede deshacer."
      isDeleting={deleting.isPending}
      onDelete={async () => {
        // Only the request is inside the try, so an error thrown by onDone would not be taken for
        // a failed deletion.
        try {
          await deleting.mutateAsync(ids);
        } catch {
          // Returns before onDone, so after a failure the marks are still there for another
          // attempt.
          return false;
        }
        // The form dialog gets onDone as a prop, but here it is called by hand, after the request
        // has succeeded.
        onDone();
        return true;
      }}
    >
      {blocked > 0 && <p>Nota: {blocked} casillero(s) ocupado(s)/reservado(s) no se eliminarán.</p>}
    </DeletionDialog>
  );
}
