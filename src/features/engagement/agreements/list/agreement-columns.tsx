/** The columns of the list of agreements. */
import { Eye } from 'lucide-react';
import { RowActionsMenu } from '@/common/data-table/row-actions-menu';
import type { DataTableColumn } from '@/common/data-table/table-columns';
import { useOpensPage } from '@/common/routing/page-access';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { PageLink } from '@/common/ui/controls/page-link';
import { Badge } from '@/common/ui/display/badge';
import { CellText } from '@/common/ui/lists/table';
import { AgreementActiveBadge, TierModelBadge } from '../agreement-badges';
import { tierRate, validityDays } from '../agreement-texts';
import type { CorporateAgreementListItem as Item } from '../records/use-agreements';

/**
 * A function from an agreement id to its path, shared by the link on the name and the actions menu
 * so that both lead to the same page.
 */
const { DETAIL } = ROUTES.CORPORATE_AGREEMENTS;

/**
 * Both days give "from → until", one alone gives "hasta" or "desde" with that day, and none gives
 * "Abierta".
 */
function validityText(agreement: Item): string {
  const { from, until } = validityDays(agreement);
  if (from && until) return `${from} → ${until}`;
  if (until) return `hasta ${until}`;
  return from ? `desde ${from}` : 'Abierta';
}

/**
 * A tier without a label is shown by its threshold: minMembers 5 reads "5+". When there is no rate
 * text, the empty span is hidden, since otherwise it would still take up a gap before the "manual"
 * badge.
 */
function CurrentTier({ currentTier: tier, benefitType, tierIsManual }: Item) {
  if (!tier) return '—';
  return (
    <span className="flex items-center gap-2">
      {tier.label || `${tier.minMembers}+`}
      <span className="text-secondary empty:hidden">{tierRate(tier, benefitType)}</span>
      {tierIsManual && <Badge color="orange">manual</Badge>}
    </span>
  );
}

/**
 * The entry is offered only if opensPage accepts the same path that choosing it opens. There is a
 * single action, so onAction needn't look at which one was picked.
 */
function AgreementActions({ id, name }: Item) {
  const navigate = useAppNavigate();
  const opensPage = useOpensPage();
  return (
    <RowActionsMenu
      label={`Acciones de ${name}`}
      groups={[[opensPage(DETAIL(id)) && { action: 'view', label: 'Ver detalles', Icon: Eye }]]}
      onAction={() => navigate(DETAIL(id))}
    />
  );
}

/**
 * Columns with an accessorKey take their value from that field of the item. The others need an id
 * of their own, and can't be sorted because they have no single value to compare.
 */
export const AGREEMENT_COLUMNS: readonly DataTableColumn<Item>[] = [
  {
    accessorKey: 'name',
    header: 'Empresa',
    enableHiding: false,
    meta: { width: '32%', minWidth: '14rem', className: 'font-medium' },
    // The link stays clickable but is out of the Tab order, so moving through the list by keyboard
    // doesn't stop at each name. The actions menu leads to the same page.
    cell: ({ row: { original } }) => (
      <PageLink href={DETAIL(original.id)} tabIndex={-1} className="hover:underline">
        <CellText note={original.legalName}>{original.name}</CellText>
      </PageLink>
    ),
  },
  { accessorKey: 'code', header: 'Código', meta: { yields: true, className: 'text-secondary' } },
  {
    accessorKey: 'model',
    header: 'Modelo',
    meta: { yields: true },
    cell: ({ row: { original } }) => <TierModelBadge model={original.model} tierCount={original.tierCount} />,
  },
  { accessorKey: 'activeMemberCount', header: 'Socios activos', meta: { align: 'right' } },
  {
    id: 'currentTier',
    header: 'Tramo vigente',
    enableSorting: false,
    // The whole item is spread as props, since the cell needs the tier, the type of benefit and
    // the manual flag together.
    cell: ({ row }) => <CurrentTier {...row.original} />,
  },
  {
    id: 'vigencia',
    header: 'Vigencia',
    enableSorting: false,
    meta: { className: 'text-secondary' },
    cell: ({ row }) => validityText(row.original),
  },
  {
    accessorKey: 'isActive',
    header: 'Estado',
    cell: ({ row }) => <AgreementActiveBadge isActive={row.original.isActive} />,
  },
  {
    id: 'actions',
    // Keeps the column named for screen readers while the header looks empty.
    header: () => <span className="sr-only">Acciones</span>,
    enableSorting: false,
    enableHiding: false,
    cell: ({ row }) => <AgreementActions {...row.original} />,
  },
];
