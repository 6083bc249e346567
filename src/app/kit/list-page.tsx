/** A page as screens build it: sidebar, header, figures and a list of 10,000 rows. */
import {
  CalendarDays,
  ChartNoAxesColumn,
  CreditCard,
  DoorOpen,
  Dumbbell,
  IdCard,
  LayoutGrid,
  Lock,
  Package,
  RefreshCw,
  ScanFace,
  Search,
  Users,
  Wallet,
} from 'lucide-react';
import { useMemo, useState } from 'react';
import { formatCount } from '@/common/text/counts';
import { matchesSearch } from '@/common/text/search';
import { ThemeMenu } from '@/common/theme/theme-menu';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { KeyHint, Kbd } from '@/common/ui/controls/kbd';
import { TabCount, Tabs, TabsList, TabsTrigger } from '@/common/ui/controls/tabs';
import { Avatar } from '@/common/ui/display/avatar';
import { Card, CardDescription, CardFooter, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Status } from '@/common/ui/display/status';
import { Input } from '@/common/ui/fields/input';
import { VirtualTable, type VirtualColumn } from '@/common/ui/lists/virtual-table';
import { ArrivalsChart } from './groups/charts';
import { RegisterMemberButton } from './member-dialog';
import { MemberPanel } from './member-panel';
import { SAMPLE_MEMBERS, type SampleMember } from './sample-members';

/**
 * Keyed by the exact status strings of SampleMember, which the status column looks up without a
 * fallback, so a fourth status needs its tone here.
 */
const TONES = { Vigente: 'ok', 'Por vencer': 'warning', Vencido: 'danger' } as const;

/**
 * Each cell function gets the whole row and returns what to show. Seven columns have fixed widths
 * that add up to 987px; the last visit has none. The array stands outside the component, so it
 * stays the same object across renders.
 */
const COLUMNS: VirtualColumn<SampleMember>[] = [
  { id: 'name', header: 'Socio', width: '250px', className: 'font-medium', cell: (row) => row.name },
  { id: 'folio', header: 'Folio', width: '104px', className: 'text-secondary', cell: (row) => row.folio },
  { id: 'phone', header: 'Teléfono', width: '136px', className: 'text-secondary', cell: (row) => row.phone },
  { id: 'plan', header: 'Plan', width: '113px', cell: (row) => row.plan },
  {
    id: 'status',
    header: 'Estado',
    width: '120px',
    cell: (row) => <Status tone={TONES[row.status]}>{row.status}</Status>,
  },
  {
    id: 'expires',
    header: 'Vence',
    width: '168px',
    // Shows the date with the distance behind it in a quieter style, as '21 abr 2027 en 53 d' for
    // the first member.
    cell: (row) => (
      <>
        {row.expires} <span className="text-sm text-secondary">{row.rest}</span>
      </>
    ),
  },
  { id: 'visit', header: 'Última visita', className: 'text-secondary', cell: (row) => row.lastVisit },
  {
    id: 'debt',
    header: 'Adeudo',
    width: '96px',
    align: 'right',
    // A debt of 350 reads '$350.00'. Zero is falsy and gets the dash instead of '$0.00'.
    cell: (row) => (row.debt ? `$${row.debt.toFixed(2)}` : <span className="text-secondary">—</span>),
  },
];

/**
 * Pairs of a group title and its entries, each entry an icon with a label. typeof Users stands for
 * the type shared by the lucide icons. Titles and labels become React keys, so a title must be
 * unique in the menu and a label within its group.
 */
const MENU: [string, [typeof Users, string][]][] = [
  [
    'Mostrador',
    [
      [LayoutGrid, 'Recepción'],
      [CreditCard, 'Punto de venta'],
      [Users, 'Socios'],
      [DoorOpen, 'Accesos'],
    ],
  ],
  [
    'Operación',
    [
      [Wallet, 'Caja y gastos'],
      [Package, 'Inventario'],
      [CalendarDays, 'Clases y citas'],
      [Lock, 'Casilleros'],
      [Dumbbell, 'Equipos'],
    ],
  ],
  [
    'Administración',
    [
      [IdCard, 'Personal'],
      [ChartNoAxesColumn, 'Reportes'],
    ],
  ],
];

/**
 * Finds the current entry by comparing its label with 'Socios', so renaming it in MENU loses both
 * aria-current and the accent colour unless the comparisons here follow. The icon is destructured
 * under a capital letter because JSX would take a lower-case name for an HTML tag. The entries
 * link to '#buttons', which changes the hash and so leaves the list for a group page. The sidebar
 * is fixed and takes no room in the layout; the left padding of main in ListPage must stay wider
 * than it.
 */
const Sidebar = () => (
  <aside className="glass-sidebar fixed inset-y-2 left-2 flex w-58 flex-col">
    <div className="flex items-center gap-2.5 px-3 pt-3 pb-2.5">
      <span className="flex size-8 items-center justify-center rounded-control bg-accent font-display text-lg font-bold text-on-accent">
        N
      </span>
      <div>
        <p className="pt-0.5 font-display text-base leading-4 font-semibold">Nubo Desk</p>
        <p className="text-xs leading-5 text-secondary">Gimnasio Ánimo · Centro</p>
      </div>
    </div>
    <button
      type="button"
      className="mx-2 flex h-8 items-center gap-2 rounded-control border border-line bg-recessed px-2.5 text-sm text-secondary"
    >
      <Search aria-hidden className="size-3.5" />
      <span className="flex-1 text-left">Buscar</span>
      <Kbd>Ctrl K</Kbd>
    </button>
    <nav className="flex-1 overflow-y-auto px-2 py-1">
      {MENU.map(([group, entries]) => (
        <div key={group}>
          <p className="px-2.5 pt-3.5 pb-1 text-xs font-medium text-secondary">{group}</p>
          {entries.map(([Icon, label]) => (
            <a
              key={label}
              href="#buttons"
              aria-current={label === 'Socios' ? 'page' : undefined}
              className={mergeClassNames(
                'flex h-8 items-center gap-2.5 rounded-control px-2.5 text-secondary hover:bg-hovered',
                label === 'Socios' && 'bg-accent font-medium text-on-accent hover:bg-accent',
              )}
            >
              <Icon aria-hidden className="size-4" strokeWidth={1.75} />
              {label}
            </a>
          ))}
        </div>
      ))}
    </nav>
    <div className="border-t border-line px-4 py-2 text-sm text-secondary">
      <p className="flex h-7 items-center gap-2">
        <span className="ml-0.5 size-1.5 rounded-full bg-success" />
        Todo sincronizado
      </p>
      <p className="flex h-7 items-center gap-2">
        <ScanFace aria-hidden className="size-3.5" />3 terminales en línea
      </p>
      <div className="-mx-1 flex items-center gap-2 pt-1.5 pb-1">
        <Avatar initials="LM" />
        <div className="flex-1">
          <p className="font-medium text-main">Laura Mendoza</p>
          <p className="text-xs">Recepción</p>
        </div>
        <ThemeMenu />
      </div>
    </div>
  </aside>
);

/**
 * Holds the state that the search field, the tabs, the table and the side panel share. Search and
 * filter narrow SAMPLE_MEMBERS to rows, the table reports marking and opening through toggle and
 * setOpen, and the panel shows whatever open holds.
 */
export function ListPage() {
  const [search, setSearch] = useState('');
  const [filter, setFilter] = useState('Todos');
  // Holds ids, not rows, and nothing here clears it when the filter or search changes. Marked
  // members that are filtered out still count, so the text can read '3 marcados de 2 socios'.
  const [marked, setMarked] = useState<ReadonlySet<string>>(new Set());
  // The opened row itself, so the panel keeps showing it when a new filter removes it from the
  // table.
  const [open, setOpen] = useState<SampleMember | null>(null);
  // Remembered, so that marking or opening a row doesn't go through 10,000 members again and the
  // table gets the same array. The status is compared first, which spares the text search for rows
  // of another status. The counts in the tabs go by status alone and don't shrink while searching.
  const rows = useMemo(
    () =>
      SAMPLE_MEMBERS.filter(
        (row) =>
          (filter === 'Todos' || row.status === filter) && matchesSearch([row.name, row.folio, row.phone], search),
      ),
    [filter, search],
  );
  const toggle = (row: SampleMember) =>
    setMarked((before) => {
      // React skips an update that returns the same object, so the change is made on a copy.
      const after = new Set(before);
      // delete reports whether the id was there. With '3' marked, toggling '3' leaves the set
      // empty, and toggling '4' gives '3' and '4'.
      if (!after.delete(row.id)) after.add(row.id);
      return after;
    });

  // The footer offers Enter only while nothing is marked. The marked count tests size > 0 because
  // a bare size of 0 would be printed as text. min-h-0 lets the list card shrink below the height
  // of its content, so the page keeps to h-dvh.
  return (
    <div className="glass-canvas h-dvh">
      <Sidebar />
      <main className="flex h-full flex-col gap-3 py-4 pr-4 pl-64">
        <header className="flex h-12 items-center px-1">
          <div className="flex-1">
            <h1 className="font-display text-2xl leading-7 font-semibold">Socios</h1>
            <p className="text-secondary">Sucursal Centro · sábado 26 de diciembre</p>
          </div>
          <div className="flex gap-3">
            <Button variant="neutral" aria-label="Actualizar" icon={<RefreshCw aria-hidden />} />
            <RegisterMemberButton />
          </div>
        </header>
        <div className="flex gap-3">
          <Card className="h-42 flex-1">
            <CardHeader>
              <CardTitle>Entradas de hoy</CardTitle>
              <CardDescription>por hora, contra un sábado típico</CardDescription>
            </CardHeader>
            <ArrivalsChart className="mx-3 my-1.5 h-auto flex-1" />
          </Card>
          <Card className="w-80 justify-between divide-y divide-line px-4">
            {[
              ['Dentro ahora', '84', 'de 160'],
              ['Vencen en 7 días', '382', 'socios'],
              ['Adeudos', '$861,779.00', ''],
            ].map(([name, figure, note]) => (
              <p key={name} className="flex flex-1 items-center gap-2 text-base text-secondary">
                <span className="flex-1">{name}</span>
                <span className="font-display text-xl font-semibold text-main tabular-nums">{figure}</span>
                {note && <span className="text-sm">{note}</span>}
              </p>
            ))}
          </Card>
        </div>
        <Card className="min-h-0 flex-1 overflow-hidden">
          <div className="flex items-center gap-2 border-b border-line p-2.5 px-3">
            <Input
              type="search"
              aria-label="Buscar socios"
              placeholder="Nombre, folio o teléfono"
              value={search}
              onChange={(event) => setSearch(event.target.value)}
              className="w-72"
            />
            <Tabs value={filter} onValueChange={(value) => setFilter(String(value))}>
              <TabsList aria-label="Estado">
                {(['Todos', 'Vigente', 'Por vencer', 'Vencido'] as const).map((status) => (
                  <TabsTrigger key={status} value={status}>
                    {status}
                    <TabCount>
                      {SAMPLE_MEMBERS.filter((row) => status === 'Todos' || row.status === status).length}
                    </TabCount>
                  </TabsTrigger>
                ))}
              </TabsList>
            </Tabs>
            <p className="flex-1 text-right text-sm text-secondary tabular-nums">
              {marked.size > 0 && `${marked.size} marcados de `}
              {formatCount(rows.length)} socios
            </p>
          </div>
          <VirtualTable
            label="Socios"
            columns={COLUMNS}
            rows={rows}
            rowId={(row) => row.id}
            selected={marked}
            onToggle={toggle}
            onOpen={setOpen}
          />
          <CardFooter className="h-8 gap-5">
            <KeyHint keys={['↑', '↓']}>moverse</KeyHint>
            <KeyHint keys={['Espacio']}>marcar</KeyHint>
            {marked.size === 0 && <KeyHint keys={['Enter']}>abrir</KeyHint>}
          </CardFooter>
        </Card>
      </main>
      <MemberPanel member={open} onClose={() => setOpen(null)} />
    </div>
  );
}
