/** Every control in every state. */
import { Bell, CalendarDays, Dumbbell, LoaderCircle, Package, Plus, Ticket, Trash2, Users } from 'lucide-react';
import { useState, type ReactNode } from 'react';
import { ThemeMenu } from '@/common/theme/theme-menu';
import { Accordion, AccordionContent, AccordionItem, AccordionTrigger } from '@/common/ui/controls/accordion';
import { Button } from '@/common/ui/controls/button';
import { BUTTON_VARIANTS } from '@/common/ui/controls/button-variants';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { Stepper, type StepStatus } from '@/common/ui/controls/stepper';
import { DatePicker } from '@/common/ui/dates/date-picker';
import { DateRangePicker } from '@/common/ui/dates/date-range-picker';
import { TimePicker } from '@/common/ui/dates/time-picker';
import { Badge, BADGE_COLORS } from '@/common/ui/display/badge';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { SectionHeader } from '@/common/ui/display/section-header';
import { Status } from '@/common/ui/display/status';
import { Alert } from '@/common/ui/feedback/alert';
import { AnimatedProgressBar } from '@/common/ui/feedback/animated-progress-bar';
import { DataView } from '@/common/ui/feedback/data-view';
import { EmptyStateCard } from '@/common/ui/feedback/empty-state-card';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { ProgressBar } from '@/common/ui/feedback/progress-bar';
import { ProgressRing } from '@/common/ui/feedback/progress-ring';
import { SkeletonRows } from '@/common/ui/feedback/skeleton';
import { toast } from '@/common/ui/feedback/toast';
import { Checkbox } from '@/common/ui/fields/checkbox';
import { Combobox } from '@/common/ui/fields/combobox';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { MultiSelect } from '@/common/ui/fields/multi-select';
import type { MultiSelectOption } from '@/common/ui/fields/multi-select-options';
import { PhoneInput } from '@/common/ui/fields/phone-input';
import { RadioGroup, RadioItem } from '@/common/ui/fields/radio-group';
import { SelectField, SelectGroup, SelectItem } from '@/common/ui/fields/select-field';
import { Switch } from '@/common/ui/fields/switch';
import { Textarea } from '@/common/ui/fields/textarea';
import {
  DateRangeFields,
  FilterChip,
  FilterPopover,
  FilterResultCount,
  FilterSection,
} from '@/common/ui/lists/filter-popover';
import { PaginadorDeLista } from '@/common/ui/lists/list-paginator';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { useBorradorDeFiltros } from '@/common/ui/lists/use-filter-draft';
import { usePaginadorDeLista } from '@/common/ui/lists/use-list-paginator';
import { CommandDialog, CommandEmpty, CommandGroup, CommandItem } from '@/common/ui/overlays/command';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@/common/ui/overlays/dropdown-menu';
import { Hint } from '@/common/ui/overlays/tooltip';

/**
 * Shared choices for the instructor field. `value` is what the state holds and `label` what is
 * read, so the values must stay distinct. The last entry has no hint and is disabled, which shows
 * both variations in one list.
 */
const COACHES = [
  { value: 'a', label: 'Andrés Peña', hint: 'Natación' },
  { value: 'b', label: 'Lucía Ibáñez', hint: 'Yoga' },
  { value: 'c', label: 'Óscar Núñez', hint: 'Fuerza' },
  { value: 'd', label: 'Renata Cruz', disabled: true },
];
/**
 * The same word serves as value and label. The list is built once outside the components, so the
 * options keep their identity between renders and the preselected days are the very objects
 * offered in the list.
 */
const DAYS: MultiSelectOption[] = ['Lunes', 'Martes', 'Miércoles', 'Jueves', 'Viernes'].map((label) => ({
  value: label,
  label,
}));
/**
 * Each status is used below as the id, the label and the state of its step, so adding one here
 * extends both steppers, and listing one twice would give two steps the same id. The order puts
 * finished, skipped and failed steps before the active one, as a real sequence could have them.
 */
const STEPS: StepStatus[] = ['done', 'skipped', 'error', 'active', 'pending'];

/**
 * The common frame of the page's groups. Without a note the description element is left out
 * altogether, so no empty line takes up room below the title.
 */
const Section = ({ title, note, children }: { title: string; note?: string; children: ReactNode }) => (
  <Card>
    <CardHeader>
      <CardTitle>{title}</CardTitle>
      {note && <CardDescription>{note}</CardDescription>}
    </CardHeader>
    <CardContent className="gap-3">{children}</CardContent>
  </Card>
);

/**
 * Lets its children wrap, so a long series such as one button per variant continues on the next
 * line instead of widening the card.
 */
const Row = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-wrap items-center gap-2">{children}</div>
);

/**
 * The first three rows go through the same list of variants: filled, outlined and as plain text. A
 * variant added to that list appears in all three without a change here. Its name is both the key
 * and the text on the button, so names must be unique.
 */
function Buttons() {
  // The last row shows what doesn't depend on the variant: sizes, shape, loading, disabled and a
  // link. The button with the bin has no text, so its `aria-label` is what names it for a screen
  // reader, and the hint explains it to those who point at it.
  return (
    <Section title="Botones">
      <Row>
        {BUTTON_VARIANTS.map((variant) => (
          <Button key={variant} variant={variant}>
            {variant}
          </Button>
        ))}
      </Row>
      <Row>
        {BUTTON_VARIANTS.map((variant) => (
          <Button key={variant} variant={variant} outline>
            {variant}
          </Button>
        ))}
      </Row>
      <Row>
        {BUTTON_VARIANTS.map((variant) => (
          <Button key={variant} variant={variant} text>
            {variant}
          </Button>
        ))}
      </Row>
      <Row>
        <Button size="small" icon={<Plus />}>
          Pequeño
        </Button>
        <Button icon={<Plus />}>Normal</Button>
        <Button size="large" icon={<Plus />}>
          Grande
        </Button>
        <Button rounded>Redondo</Button>
        <Button isLoading>Guardando</Button>
        <Button disabled>Apagado</Button>
        <Button variant="neutral" disabled>
          Apagado
        </Button>
        <Button linkTo="/members" variant="neutral">
          Enlace
        </Button>
        <Hint text="Borra este renglón">
          <Button variant="danger" text icon={<Trash2 />} aria-label="Borrar" className="w-9 p-0" />
        </Hint>
      </Row>
    </Section>
  );
}

/**
 * Holds no state; its samples are fixed. The badges come from the list of colours, so a new colour
 * shows up both filled and outlined. The status samples are written out by hand instead, so a new
 * tone has to be added here. The alerts differ in what they leave out: one has an action and a
 * text, one a text alone, and two just a title, which shows whether the layout holds without the
 * optional parts.
 */
const Labels = () => (
  <Section title="Etiquetas y estados" note="lo normal es un punto; solo la excepción se tiñe">
    <Row>
      {BADGE_COLORS.map((color) => (
        <Badge key={color} color={color}>
          {color}
        </Badge>
      ))}
    </Row>
    <Row>
      {BADGE_COLORS.map((color) => (
        <Badge key={color} color={color} outline>
          {color}
        </Badge>
      ))}
    </Row>
    <Row>
      <Status>Vigente</Status>
      <span className="w-2" />
      <Status tone="warning">Por vencer</Status>
      <span className="w-2" />
      <Status tone="danger">Vencido</Status>
      <Status tone="off">Inactivo</Status>
      <Status tinted>Vigente</Status>
      <Status tone="accent" tinted>
        En curso
      </Status>
    </Row>
    <Alert title="Hay una versión nueva" action={<Button size="small">Actualizar</Button>}>
      Se instala al cerrar el programa.
    </Alert>
    <Alert kind="success" title="Corte cuadrado" />
    <Alert kind="warning" title="El reloj de esta computadora va 4 minutos atrasado">
      Ajusta la hora para que los registros queden bien.
    </Alert>
    <Alert kind="danger" title="No se pudo abrir la puerta" />
  </Section>
);

/**
 * Mixes controls that keep their own state with controls driven from here. Those given neither
 * `checked` nor `value` work by themselves, and `defaultChecked` merely sets where a switch
 * starts.
 */
function Choices() {
  // Drives the second checkbox alone. The third is fixed at "indeterminate" and the fourth is
  // checked and disabled; neither has a handler, so both keep showing their state however often
  // they are clicked.
  const [some, setSome] = useState(true);
  // Must equal the `value` of one of the two radio cards, or neither is selected. It starts at
  // 'a', the card marked as recommended.
  const [plan, setPlan] = useState('a');
  // The error of the second labelled checkbox is a constant and isn't derived from whether the box
  // is ticked, so the sample keeps receiving it. A real form would have to compute it.
  return (
    <Section title="Elegir">
      <Row>
        <Checkbox aria-label="a" />
        <Checkbox aria-label="b" checked={some} onCheckedChange={setSome} />
        <Checkbox aria-label="c" checked="indeterminate" />
        <Checkbox aria-label="d" checked disabled />
        <span className="w-3" />
        <Switch aria-label="e" />
        <Switch aria-label="f" defaultChecked />
        <Switch aria-label="g" defaultChecked disabled />
      </Row>
      <LabeledCheckbox label="Acepta el reglamento" />
      <LabeledCheckbox label="Acepta el aviso de privacidad" error="Es necesario para registrarlo" />
      <RadioGroup aria-label="Impuesto" value={plan} onValueChange={setPlan}>
        <RadioItem card value="a" description="Recomendado. Sigue a la sucursal si cambia.">
          Igual que la sucursal
        </RadioItem>
        <RadioItem card value="b" description="Este producto tiene su propia tasa.">
          Propio
        </RadioItem>
      </RadioGroup>
    </Section>
  );
}

/**
 * Each value lives in a state of its own, and nothing is validated or saved. The errors shown are
 * fixed texts, so typing in those fields doesn't change them. Leaving the page loses whatever was
 * entered.
 */
function Fields() {
  // Kept as bare digits without spaces; grouping them for reading is left to the field.
  const [phone, setPhone] = useState('5536098515');
  // The type has null beside the numbers, so having no price stays distinct from a price of 0.
  // Code that reads it must handle both.
  const [price, setPrice] = useState<number | null>(123450);
  // Holds an option's value, not its label: 'b' selects Lucía Ibáñez. An id that isn't in the list
  // would match no option.
  const [coach, setCoach] = useState('b');
  // Unlike the instructor, this state holds whole options and not just their values. `slice(0, 2)`
  // takes the first two, so Lunes and Martes start selected. The array is readonly: a change has
  // to arrive as a new array through `setDays`.
  const [days, setDays] = useState<readonly MultiSelectOption[]>(DAYS.slice(0, 2));
  // A native date input takes just the form yyyy-mm-dd; any other text shows as empty. Clearing
  // the field puts an empty string here, not undefined.
  const [start, setStart] = useState('2026-12-26');
  // Text with two digits for the hour and two for the minutes, handed back by the picker in the
  // same type, so `setTime` can be passed to it directly.
  const [time, setTime] = useState('09:30');
  // Starts filled, so the page shows the search field with text in it; clearing it reveals the
  // placeholder. It filters nothing.
  const [search, setSearch] = useState('núñez');
  // Some fields show a fixed situation. The plan has no `value`, so it looks after its own choice.
  // The loading combobox gets no options and a handler that does nothing. The disabled input has a
  // value but no `onChange`, which React accepts without a warning just because the input is
  // disabled. The notes and the search stand outside the grid and take the full width.
  return (
    <Section title="Campos">
      <div className="grid grid-cols-2 gap-x-4 gap-y-1.5">
        <Field label="Nombre" hint="Como en su identificación">
          <Input placeholder="María José" />
        </Field>
        <Field label="Apellidos" error="Escribe al menos un apellido">
          <Input />
        </Field>
        <Field label="Teléfono">
          <PhoneInput value={phone} onChange={setPhone} />
        </Field>
        <Field label="Precio">
          <MoneyInput value={price} onChange={setPrice} />
        </Field>
        <Field label="Plan" optional>
          <SelectField placeholder="Elige una opción">
            <SelectGroup label="Por tiempo">
              <SelectItem value="m">Mensual</SelectItem>
              <SelectItem value="a">Anual</SelectItem>
            </SelectGroup>
            <SelectGroup label="Por horario">
              <SelectItem value="t">Matutino</SelectItem>
            </SelectGroup>
          </SelectField>
        </Field>
        <Field label="Empieza el">
          <Input type="date" value={start} onChange={(event) => setStart(event.target.value)} />
        </Field>
        <Field label="Instructor">
          <Combobox options={COACHES} value={coach} onChange={setCoach} />
        </Field>
        <Field label="Hora">
          <TimePicker value={time} onChange={setTime} />
        </Field>
        <Field label="Días" className="col-span-2">
          <MultiSelect options={DAYS} value={days} onChange={setDays} creatable />
        </Field>
        <Field label="Cargando">
          <Combobox loading options={[]} onChange={() => {}} />
        </Field>
        <Field label="Apagado">
          <Input disabled value="No se puede cambiar" />
        </Field>
      </div>
      <Textarea aria-label="Notas" placeholder="Notas" error="Máximo 200 letras" />
      <Input
        type="search"
        aria-label="Buscar"
        placeholder="Buscar"
        value={search}
        onChange={(event) => setSearch(event.target.value)}
      />
    </Section>
  );
}

/**
 * One shape serves both the applied filters and the draft, so `count` works on either and applying
 * is a plain assignment.
 */
interface Criteria {
  plans: string[];
  /**
   * Both limits are optional and independent, so a range may be open at either end. The explicit
   * `undefined` allows a patch such as `{ from: undefined }`, which clears one limit and leaves
   * the rest alone. They are compared as text below, so they need a form that sorts by date, such
   * as yyyy-mm-dd.
   */
  from?: string | undefined;
  to?: string | undefined;
}

/**
 * Gathers what opens above the page. Most of it needs no more than an open flag, but the filter
 * keeps two versions of its criteria: `applied`, held here, and a draft, held by the hook. Chips
 * and dates change the draft, and the apply button copies it into `applied`. The result count in
 * the footer is a fixed number and doesn't follow the filters.
 */
function Opening() {
  // Opened by its button and closed in two ways: by the dialog through `onOpenChange`, and by each
  // command, which sets it to false itself. The commands go nowhere. Their entries are pairs of a
  // text and an icon whose types TypeScript merges, hence the `typeof` check before an icon is
  // drawn and the `String` around the label.
  const [palette, setPalette] = useState(false);
  // Opens the confirmation. Confirming shows a toast and doesn't touch this flag, so closing the
  // dialog is left to the dialog, through `onOpenChange`.
  const [asking, setAsking] = useState(false);
  // Marks the chosen radio item of the menu, whose values are 'name' and 'date'; nothing is sorted
  // by it.
  const [order, setOrder] = useState('name');
  // Undefined until a day is picked, so the picker is first seen empty.
  const [day, setDay] = useState<Date>();
  // Months count from zero in `Date`, so 11 is December: the range runs from 1 to 26 December
  // 2026, at local midnight. The picker reports a change as an object whose `range` replaces this
  // one.
  const [range, setRange] = useState({ from: new Date(2026, 11, 1), to: new Date(2026, 11, 26) });
  // Starts with one plan, so the filter button has a count of 1 to show from the first render.
  const [applied, setApplied] = useState<Criteria>({ plans: ['Mensual'] });
  // The draft has the same shape as the applied criteria, so the second function returns them
  // unchanged. A screen whose draft differs from what it applies would convert here.
  const filters = useBorradorDeFiltros(
    applied,
    (criteria) => criteria,
    () => {},
  );
  // Each plan counts as one, and so does each limit of the range. With the plans Mensual and Anual
  // and a start date but no end, it gives 2 + 1 + 0 = 3. It runs on the applied criteria and on
  // the draft, which can differ while the popover is open.
  const count = ({ plans, from, to }: Criteria) => plans.length + (from ? 1 : 0) + (to ? 1 : 0);
  // Needs both limits, so an open range passes, and so does a range of one day, since equal texts
  // aren't greater. From 2026-12-26 to 2026-12-01 it is true, and then applying is disabled and
  // both the date fields and the result count are told of it.
  const inverted = Boolean(filters.borrador.from && filters.borrador.to && filters.borrador.from > filters.borrador.to);
  // A chip toggles its plan by building a new array. From ['Mensual'], a click on Anual gives
  // ['Mensual', 'Anual'], and a click on Mensual gives an empty list. Changing the array in place
  // instead could alter the applied criteria as well, because the draft may share it. Clearing
  // replaces the whole draft, so the dates go together with the plans, yet `applied` stays as it
  // was until the apply button is pressed.
  return (
    <Section title="Lo que se abre">
      <Row>
        <DropdownMenu>
          <DropdownMenuTrigger render={<Button variant="neutral" />}>Menú</DropdownMenuTrigger>
          <DropdownMenuContent>
            <DropdownMenuLabel>Venta 1042</DropdownMenuLabel>
            <DropdownMenuItem>
              <Ticket aria-hidden />
              Imprimir ticket
            </DropdownMenuItem>
            <DropdownMenuItem disabled>Cambiar cliente</DropdownMenuItem>
            <DropdownMenuSeparator />
            <DropdownMenuRadioGroup value={order} onValueChange={setOrder}>
              <DropdownMenuRadioItem value="name">Por nombre</DropdownMenuRadioItem>
              <DropdownMenuRadioItem value="date">Por fecha</DropdownMenuRadioItem>
            </DropdownMenuRadioGroup>
            <DropdownMenuSeparator />
            <DropdownMenuItem variant="destructive">
              <Trash2 aria-hidden />
              Anular venta
            </DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
        <Button variant="neutral" onClick={() => setPalette(true)}>
          Paleta
        </Button>
        <Button variant="neutral" onClick={() => setAsking(true)}>
          Confirmar
        </Button>
        <FilterPopover
          abierto={filters.abierto}
          onAbrir={filters.abrir}
          onDescartar={filters.descartar}
          criteriosAplicados={count(applied)}
          criteriosBorrador={count(filters.borrador)}
          onLimpiar={() => filters.setBorrador({ plans: [] })}
          onAplicar={() => {
            // The one place where the draft becomes the applied criteria. Closing the popover in
            // another way doesn't come through here, so `applied` then keeps its old value.
            setApplied(filters.borrador);
            // Uses `cerrar` and not `descartar`, since the draft has just been accepted and there
            // is nothing to throw away.
            filters.cerrar();
          }}
          aplicarDeshabilitado={inverted}
          pie={
            <FilterResultCount
              resultCount={382}
              isCounting={false}
              hayRangoInvalido={inverted}
              uno="socio coincide"
              varios="socios coinciden"
              ninguno="Ningún socio coincide"
            />
          }
        >
          <FilterSection titulo="Plan" id="filtro-plan">
            {['Mensual', 'Anual', 'Matutino'].map((plan) => (
              <FilterChip
                key={plan}
                label={plan}
                seleccionado={filters.borrador.plans.includes(plan)}
                onClick={() =>
                  filters.parchear({
                    plans: filters.borrador.plans.includes(plan)
                      ? filters.borrador.plans.filter((other) => other !== plan)
                      : [...filters.borrador.plans, plan],
                  })
                }
              />
            ))}
          </FilterSection>
          <FilterSection titulo="Vence" id="filtro-vence">
            <DateRangeFields
              idPrefijo="vence"
              desde={filters.borrador.from}
              hasta={filters.borrador.to}
              invalido={inverted}
              onDesde={(from) => filters.parchear({ from })}
              onHasta={(to) => filters.parchear({ to })}
            />
          </FilterSection>
        </FilterPopover>
      </Row>
      <Row>
        <DatePicker date={day} onDateChange={setDay} />
        <DateRangePicker
          initialDateFrom={range.from}
          initialDateTo={range.to}
          onUpdate={(change) => setRange(change.range)}
        />
      </Row>
      <Row>
        <Button variant="neutral" onClick={() => toast('Copiado')}>
          Aviso
        </Button>
        <Button
          variant="neutral"
          onClick={() => toast.success('Venta cobrada', { description: 'El ticket se está imprimiendo.' })}
        >
          Éxito
        </Button>
        <Button
          variant="neutral"
          onClick={() =>
            toast.error('No se pudo imprimir', {
              description: 'Revisa que la impresora tenga papel.',
              action: { label: 'Reintentar', onClick: () => {} },
              duration: Infinity,
            })
          }
        >
          Error
        </Button>
        <Button variant="neutral" onClick={() => toast.loading('Sincronizando terminales', { id: 'sync' })}>
          Espera
        </Button>
      </Row>
      <CommandDialog open={palette} onOpenChange={setPalette} title="Ir a o hacer" placeholder="Escribe para buscar">
        <CommandEmpty>Sin resultados.</CommandEmpty>
        <CommandGroup heading="Ir a">
          {[
            ['Socios', Users],
            ['Clases y citas', CalendarDays],
            ['Inventario', Package],
            ['Equipos', Dumbbell],
          ].map(([label, Icon]) => (
            <CommandItem key={String(label)} value={String(label)} onSelect={() => setPalette(false)}>
              {typeof Icon !== 'string' && Icon && <Icon aria-hidden />}
              {String(label)}
            </CommandItem>
          ))}
        </CommandGroup>
        <CommandGroup heading="Apariencia">
          <CommandItem value="Usar tema claro" onSelect={() => setPalette(false)}>
            Usar tema claro
          </CommandItem>
        </CommandGroup>
      </CommandDialog>
      <ConfirmDialog
        open={asking}
        onOpenChange={setAsking}
        title="¿Anular la venta 1042?"
        description="Se devuelven $350.00 en efectivo y el producto vuelve a inventario."
        actionLabel="Anular venta"
        variant="danger"
        onConfirm={() => toast.success('Venta anulada')}
      />
    </Section>
  );
}

/**
 * Draws one card for each state in which there is no data to show. `as const` keeps each `kind` as
 * its exact literal; widened to string, the objects would no longer fit the states that `DataView`
 * accepts. The titles double as keys, so they must differ. The child function returns null because
 * none of these states brings data. The cards share a fixed height, which makes the three easy to
 * compare.
 */
const States = () => (
  <div className="grid grid-cols-3 gap-3">
    {(
      [
        ['Cargando', 'la forma de lo que viene', { kind: 'loading' }],
        ['Vacío', 'qué falta y qué hacer', { kind: 'empty' }],
        [
          'Fallo',
          'nunca parece vacío',
          {
            kind: 'failed',
            message: 'La lectura local falló. No es que no haya gastos: $0.00 sería engañoso.',
            // Does nothing, and `retrying` is fixed at false, so the sample stays in its failed
            // state when the button is pressed.
            retry: () => {},
            retrying: false,
          },
        ],
      ] as const
    ).map(([title, note, state]) => (
      <Card key={title} className="h-70">
        <CardHeader>
          <CardTitle>{title}</CardTitle>
          <CardDescription>{note}</CardDescription>
        </CardHeader>
        <CardContent>
          <DataView
            state={state}
            what="los gastos"
            empty={{ title: 'Sin gastos este mes', description: 'Los que registres en Caja y gastos aparecen aquí.' }}
          >
            {() => null}
          </DataView>
        </CardContent>
      </Card>
    ))}
  </div>
);

/**
 * Apart from the paginator, whose state comes from the hook, everything here is fixed. The same
 * five steps are drawn twice: vertically with a description, and horizontally without one.
 */
function Progress() {
  // The list has 42 empty entries, because only its length matters for paging. Ten to a page gives
  // five pages, the last with 2 entries; five to a page gives nine, and twenty gives three. The
  // initial size should be one of the sizes offered below, as 10 is.
  const pages = usePaginadorDeLista(Array.from({ length: 42 }), { tamanoInicial: 10 });
  // The first bar works from a value and a total, 12 of 30, which is 40 percent, while the second
  // gets 60 directly and needs an `aria-label`, having no visible text. The 68% inside the ring is
  // written by hand, so it must be changed together with the ring's `value`.
  return (
    <Section title="Avance y páginas">
      <Stepper
        items={STEPS.map((status) => ({ id: status, label: status, description: 'Qué se hace aquí', status }))}
      />
      <Stepper orientation="horizontal" items={STEPS.map((status) => ({ id: status, label: status, status }))} />
      <AnimatedProgressBar label="Vigentes" value={12} total={30} name="socios" />
      <ProgressBar value={60} aria-label="Avance" />
      <Row>
        <ProgressRing value={68}>
          <span className="font-display font-semibold">68%</span>
        </ProgressRing>
        <LoadingSpinner text="Buscando terminales" />
        <LoaderCircle className="size-4 animate-spin" />
      </Row>
      <SectionHeader number="1" title="Datos del socio" icon={<Users />} />
      <PaginadorDeLista
        {...pages}
        opcionesDeTamano={[5, 10, 20]}
        onPagina={pages.irAPagina}
        onTamano={pages.cambiarTamano}
        sustantivo={{ singular: 'sesión', plural: 'sesiones' }}
      />
    </Section>
  );
}

/**
 * In the table the row with index 1, Proteína, is the selected one. Its highlight and its checkbox
 * both come from that index, so they can't disagree, and the header's box is "indeterminate"
 * because one row of three is chosen. The prices follow from the index too: (index + 1) * 15 gives
 * 15, 30 and 45. The dollar sign before the brace is plain text in JSX and not part of a template.
 * The accordion takes a list of open items and starts with the first one open.
 */
const Structure = () => (
  <Section title="Tablas, pestañas y plegables">
    <DynamicTabs
      tabs={[
        {
          key: 'tabla',
          label: 'Tabla',
          icon: Package,
          color: 'indigo',
          content: (
            <Table containerClassName="in-[.glass-card]:rounded-control in-[.glass-card]:border">
              <TableHeader>
                <TableRow>
                  <TableHead>
                    <Checkbox aria-label="Todas" checked="indeterminate" />
                  </TableHead>
                  <TableHead>Producto</TableHead>
                  <TableHead className="text-right">Precio</TableHead>
                </TableRow>
              </TableHeader>
              <TableBody>
                {['Agua 600 ml', 'Proteína', 'Toalla'].map((name, index) => (
                  <TableRow key={name} data-state={index === 1 ? 'selected' : undefined}>
                    <TableCell>
                      <Checkbox aria-label={name} checked={index === 1} />
                    </TableCell>
                    <TableCell className="font-medium">{name}</TableCell>
                    <TableCell className="text-right">${(index + 1) * 15}.00</TableCell>
                  </TableRow>
                ))}
              </TableBody>
            </Table>
          ),
        },
        { key: 'carga', label: 'Cargando', icon: Bell, content: <SkeletonRows rows={4} columns={3} /> },
      ]}
    />
    <Accordion defaultValue={['a']}>
      <AccordionItem value="a">
        <AccordionTrigger>¿Dónde se muestra?</AccordionTrigger>
        <AccordionContent className="text-secondary">En la columna Vence de la lista de socios.</AccordionContent>
      </AccordionItem>
      <AccordionItem value="b">
        <AccordionTrigger>¿Quién lo ve?</AccordionTrigger>
        <AccordionContent className="text-secondary">Recepción y gerencia.</AccordionContent>
      </AccordionItem>
    </Accordion>
    <EmptyStateCard
      icon={<Package />}
      title="Todavía no hay productos"
      description="Los que registres aquí se pueden vender en el punto de venta."
      actionButton={{ label: 'Registrar producto', onClick: () => {} }}
    />
  </Section>
);

/**
 * The two columns are separate stacks, so a tall section in one leaves no gap in the other, and
 * `items-start` keeps the shorter from being stretched. `min-w-0` lets a column become narrower
 * than its content, which a wide table would otherwise prevent. The states stand below at full
 * width, since they bring a grid of three columns. The sections share no state, so one can be
 * moved or removed without touching the rest.
 */
export const ControlsPage = () => (
  <div className="glass-canvas min-h-dvh p-4">
    <header className="flex items-center justify-between px-1 pb-4">
      <h1 className="font-display text-2xl font-semibold">Controles</h1>
      <ThemeMenu />
    </header>
    <div className="grid grid-cols-2 items-start gap-3">
      <div className="flex min-w-0 flex-col gap-3">
        <Buttons />
        <Labels />
        <Choices />
        <Structure />
      </div>
      <div className="flex min-w-0 flex-col gap-3">
        <Fields />
        <Opening />
        <Progress />
      </div>
    </div>
    <div className="pt-3">
      <States />
    </div>
  </div>
);
