/** Menus, popovers, dialogs and toasts. */
import { CalendarDays, Dumbbell, Package, Ticket, Trash2, Users } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/common/ui/controls/button';
import { DatePicker } from '@/common/ui/dates/date-picker';
import { DateRangePicker } from '@/common/ui/dates/date-range-picker';
import { toast } from '@/common/ui/feedback/toast';
import { toggleInList } from '@/common/ui/lists/filter-criteria';
import {
  DateRangeFields,
  FilterChip,
  FilterPopover,
  FilterResultCount,
  FilterSection,
} from '@/common/ui/lists/filter-popover';
import { useBorradorDeFiltros } from '@/common/ui/lists/use-filter-draft';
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
import { Row, Section, type KitGroup } from '../section';

/**
 * One shape serves both the applied filter and its draft, so the draft can be stored as applied
 * without conversion.
 */
interface Criteria {
  plans: string[];
  /**
   * Undefined is spelled out next to the question mark so that a patch may clear a bound
   * explicitly, even when the compiler runs with exactOptionalPropertyTypes.
   */
  from?: string | undefined;
  to?: string | undefined;
}

/**
 * The filter keeps two versions of its criteria. Chips and date fields patch the draft, and
 * applied changes only when the user applies. Clearing replaces the whole draft with an empty plan
 * list, which drops both dates too, yet applied stays as it was until then.
 */
function Opening() {
  // Choosing any command just closes the palette; no command navigates or changes the theme.
  const [palette, setPalette] = useState(false);
  const [asking, setAsking] = useState(false);
  // Must equal the value of one of the radio items, name or date, for that item to appear chosen.
  const [order, setOrder] = useState('name');
  // With no initial value the state is undefined, which is the picker without a chosen day.
  const [day, setDay] = useState<Date>();
  // Months count from zero in the Date constructor, so 11 is December and the range runs from 1 to
  // 26 December 2026, at local midnight.
  const [range, setRange] = useState({ from: new Date(2026, 11, 1), to: new Date(2026, 11, 26) });
  // Starts with one plan, so the popover reports one applied criterion from the first render.
  const [applied, setApplied] = useState<Criteria>({ plans: ['Mensual'] });
  // The second argument hands the criteria back unchanged, since draft and applied share one
  // shape. The third does nothing; storing the result is left to onAplicar below.
  const filters = useBorradorDeFiltros(
    applied,
    (criteria) => criteria,
    () => {},
  );
  // Each plan counts as one and each date bound as one more, so two plans with a start date give
  // 3. An empty or absent bound adds nothing. The same function serves applied and draft, which
  // keeps both numbers comparable.
  const count = ({ plans, from, to }: Criteria) => plans.length + (from ? 1 : 0) + (to ? 1 : 0);
  // The dates are compared as text, which follows calendar order as long as they are written
  // year-month-day: from 2026-12-26 to 2026-12-01 is inverted, while the same day twice is not.
  // With a bound missing the range counts as valid. The result disables applying, marks the date
  // fields and is passed to the result count.
  const inverted = Boolean(filters.borrador.from && filters.borrador.to && filters.borrador.from > filters.borrador.to);
  // The palette entries are arrays mixing a string with an icon, and TypeScript gives both
  // positions the same union type. Hence String around the label and the typeof check before the
  // icon is rendered. Among the toasts, the error asks for an infinite duration so its retry
  // action is not lost to a timer, and the loading one has a fixed id, so repeated presses refer
  // to the same notice.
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
            // The only step that turns the draft into the applied criteria. Leaving through
            // onDescartar does not pass here, so applied keeps its earlier value.
            setApplied(filters.borrador);
            // Closes with cerrar and not descartar, because the draft has just been accepted.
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
                onClick={() => filters.parchear({ plans: toggleInList(filters.borrador.plans, plan) })}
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

export const group: KitGroup = {
  title: 'Lo que se abre',
  sections: [Opening],
};
