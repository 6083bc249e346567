/** The "Filtros" button of the member list and the criteria behind it. */
import { useId } from 'react';
import { useTodayDateString } from '@/common/clock/use-today';
import { twoDigits } from '@/common/days/clock-times';
import { useGymContext } from '@/common/session/use-gym-context';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { CountedFilters, FilterChips, FilterChoice, type FilterChoices } from '@/common/ui/lists/counted-filters';
import { isRangeInverted } from '@/common/ui/lists/filter-criteria';
import { DateRangeFields, FilterChip, FilterSection } from '@/common/ui/lists/filter-popover';
import { useLoyaltySettings } from '@/features/engagement/loyalty/public/use-loyalty-config';
import { useBranchesQuery } from '@/features/settings/branches/public/branches';
import {
  type BirthdayHalf,
  birthdayChoiceOf,
  birthdayRange,
  countMemberCriteria,
  type MemberListCriteria,
  pruneMemberFilters,
} from './member-list-criteria';

/**
 * The first text of each pair is the value kept in the criteria and the second is what the user
 * reads. Changing a label is harmless, while changing a value changes what is asked for.
 */
const MEMBERSHIP_STATES: FilterChoices = [
  ['ACTIVE', 'Activa'],
  ['EXPIRING_SOON', 'Por vencer'],
  ['EXPIRED', 'Vencida'],
  ['FROZEN', 'Congelada'],
  ['PENDING', 'Pendiente'],
  ['CANCELLED', 'Cancelada'],
  ['NO_MEMBERSHIP', 'Sin membresía'],
];
/**
 * About the account and not the membership, although both lists share values: `CANCELLED` reads
 * "Inactiva" here and "Cancelada" above.
 */
const ACCOUNT_STATES: FilterChoices = [
  ['ACTIVE', 'Activa'],
  ['SUSPENDED', 'Suspendida'],
  ['CANCELLED', 'Inactiva'],
];
/**
 * The position gives the month's number, so the order matters: "Enero" at index 0 becomes `01` and
 * "Diciembre" at 11 becomes `12`.
 */
const MONTHS = 'Enero Febrero Marzo Abril Mayo Junio Julio Agosto Septiembre Octubre Noviembre Diciembre'.split(' ');
/**
 * The second half has no last day in its label because months differ in length.
 */
const HALVES: readonly (readonly [BirthdayHalf, string])[] = [
  ['all', 'Todo el mes'],
  ['first', 'Del 1 al 15'],
  ['second', 'Del 16 en adelante'],
];
/**
 * Minutes, written as text because the choices work with texts. They are turned into a number when
 * one is picked.
 */
const RECENT_ENTRIES: FilterChoices = [
  ['30', 'Hace menos de 30 minutos'],
  ['60', 'Hace menos de 1 hora'],
  ['120', 'Hace menos de 2 horas'],
];
/**
 * One month stands apart for its singular wording. `as const` keeps each mapped entry a pair,
 * where a plain array literal would be widened to a list of texts.
 */
const LOYALTY_MONTHS: FilterChoices = [
  ['1', 'Al menos 1 mes de lealtad'],
  ...[3, 6, 12, 24].map((months) => [String(months), `Al menos ${months} meses de lealtad`] as const),
];

/**
 * Used twice: to mark the two date fields of the section and to tell the whole panel that its
 * draft holds an invalid range.
 */
const isExpirationInverted = (criteria: MemberListCriteria) =>
  isRangeInverted(criteria.membershipExpirationFrom, criteria.membershipExpirationTo);
const isJoinInverted = ({ joinDateFrom, joinDateTo }: MemberListCriteria) => isRangeInverted(joinDateFrom, joinDateTo);

/**
 * `value` holds the criteria in force, while the edits live in a draft that reaches the page as a
 * preview to be counted and as the result of applying.
 */
interface MemberFiltersPanelProps {
  value: MemberListCriteria;
  onApply: (criteria: MemberListCriteria) => void;
  /** What is being chosen, to be counted. */
  onPreviewChange: (criteria: MemberListCriteria) => void;
  /**
   * Undefined as long as there is no count to show, which is different from zero matches.
   */
  resultCount: number | undefined;
  isCounting: boolean;
}

/**
 * Keeps no state of its own. `CountedFilters` hands the draft and `patch` to the function at the
 * end, and gets from here the member rules: how to prune, how to count and when a range is
 * invalid. One inverted range, of expiration or of joining, is enough for that.
 */
export const MemberFiltersPanel = (props: MemberFiltersPanelProps) => (
  <CountedFilters
    {...props}
    podar={pruneMemberFilters}
    contar={countMemberCriteria}
    hayRangoInvalido={(draft) => isExpirationInverted(draft) || isJoinInverted(draft)}
    uno="socio coincide"
    varios="socios coinciden"
    ninguno="Ningún socio coincide"
  >
    {(draft, patch) => <Criteria draft={draft} patch={patch} />}
  </CountedFilters>
);

interface CriteriaProps {
  draft: MemberListCriteria;
  /**
   * Takes only the criteria that change, and the rest of the draft stays. Passing `undefined` for
   * one clears it.
   */
  patch: (changes: Partial<MemberListCriteria>) => void;
}

/**
 * Draws the sections from the draft alone, so what the user sees is what would be applied. Each
 * control reports its change through `patch`.
 */
function Criteria({ draft, patch }: CriteriaProps) {
  // Prefix for the ids of the sections, which stay unique even if the panel is on the page more
  // than once.
  const id = useId();
  // Takes the month out of the day: "2025-03-14" gives "03", the same two digits that the month
  // choices use as values.
  const thisMonth = useTodayDateString().slice(5, 7);
  // With a single branch there is nothing to choose and the section is hidden, unless the draft
  // already filters by one. Hiding it then would leave a filter that the user can't see or clear.
  const branches = useBranchesQuery(useGymContext().gymId).data;
  const loyalty = useLoyaltySettings();
  // A loyalty criterion already in the draft keeps the section visible with the programme turned
  // off, so that it can still be removed.
  const hasLoyalty = loyalty.enabled || Boolean(draft.minLoyaltyMonths) || Boolean(draft.loyaltyAtRisk);
  // Month and half are not criteria themselves but are read back from the birthday range in the
  // draft. Changing either one writes the whole range again through `birthdayRange`, with the
  // other part unchanged. The half can't be chosen before there is a month.
  const birthday = birthdayChoiceOf(draft);

  // Choices hand over texts, or nothing when the "any" entry is picked. Minutes and loyalty months
  // therefore become a number only if there is a text, since `Number(undefined)` would put `NaN`
  // into the criteria. The chips for staff and for a streak at risk switch between true and false,
  // and an unset value counts as off.
  return (
    <>
      <FilterSection titulo="Membresía" id={`${id}-membership`}>
        <FilterChips
          choices={MEMBERSHIP_STATES}
          value={draft.membershipStatus}
          onChange={(membershipStatus) => patch({ membershipStatus })}
        />
      </FilterSection>
      <FilterSection titulo="Vence entre" id={`${id}-expiration`}>
        <DateRangeFields
          idPrefijo={`${id}-expiration`}
          desde={draft.membershipExpirationFrom}
          hasta={draft.membershipExpirationTo}
          invalido={isExpirationInverted(draft)}
          onDesde={(day) => patch({ membershipExpirationFrom: day })}
          onHasta={(day) => patch({ membershipExpirationTo: day })}
        />
      </FilterSection>
      <FilterSection titulo="Se registró entre" id={`${id}-joined`}>
        <DateRangeFields
          idPrefijo={`${id}-joined`}
          desde={draft.joinDateFrom}
          hasta={draft.joinDateTo}
          invalido={isJoinInverted(draft)}
          onDesde={(day) => patch({ joinDateFrom: day })}
          onHasta={(day) => patch({ joinDateTo: day })}
        />
      </FilterSection>
      <FilterSection titulo="Cumpleaños" id={`${id}-birthday`}>
        <div className="grid w-full grid-cols-2 gap-3">
          <FilterChoice
            label="Mes"
            value={birthday.month}
            any="Cualquier mes"
            choices={MONTHS.map((name, index) => {
              // Months are counted from 1 and padded, so index 2 gives "03". Without the zero it
              // would match neither `thisMonth` nor the month read back from the draft.
              const month = twoDigits(index + 1);
              // The current month is only marked in its label. The value stays the same, so the
              // choice doesn't depend on the day it was made.
              return [month, month === thisMonth ? `${name} · este mes` : name];
            })}
            onChange={(month) => patch(birthdayRange(month ?? '', birthday.half))}
          />
          <SelectField
            aria-label="Periodo"
            disabled={!birthday.month}
            value={birthday.half}
            onValueChange={(half) => patch(birthdayRange(birthday.month, half as BirthdayHalf))}
          >
            {HALVES.map(([half, label]) => (
              <SelectItem key={half} value={half}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
        </div>
        <p className="text-xs text-secondary">Sólo alcanza a los socios con fecha de nacimiento capturada.</p>
      </FilterSection>
      <FilterSection titulo="Estado de la cuenta" id={`${id}-account`}>
        <FilterChips choices={ACCOUNT_STATES} value={draft.status} onChange={(status) => patch({ status })} />
      </FilterSection>
      <FilterSection titulo="Tipo" id={`${id}-kind`}>
        <FilterChip
          label="Personal"
          seleccionado={draft.staffOnly ?? false}
          onClick={() => patch({ staffOnly: !draft.staffOnly })}
        />
      </FilterSection>
      {(branches.length > 1 || draft.preferredBranchId) && (
        <FilterSection titulo="Sucursal" id={`${id}-branch`}>
          <FilterChoice
            label="Sucursal"
            value={draft.preferredBranchId}
            any="Todas las sucursales"
            choices={branches.map((branch) => [branch.id, branch.name])}
            onChange={(branchId) => patch({ preferredBranchId: branchId })}
          />
        </FilterSection>
      )}
      <FilterSection titulo="Entró hace poco" id={`${id}-entry`}>
        <FilterChoice
          label="Entró hace poco"
          value={draft.inGymWithinMinutes}
          any="No filtrar por entrada reciente"
          choices={RECENT_ENTRIES}
          onChange={(minutes) => patch({ inGymWithinMinutes: minutes ? Number(minutes) : undefined })}
        />
      </FilterSection>
      {hasLoyalty && (
        <FilterSection titulo="Lealtad" id={`${id}-loyalty`}>
          <FilterChoice
            label="Lealtad"
            value={draft.minLoyaltyMonths}
            any="Cualquier número de meses"
            choices={LOYALTY_MONTHS}
            onChange={(months) => patch({ minLoyaltyMonths: months ? Number(months) : undefined })}
          />
          <FilterChip
            label="Racha en riesgo"
            seleccionado={draft.loyaltyAtRisk ?? false}
            onClick={() => patch({ loyaltyAtRisk: !draft.loyaltyAtRisk })}
          />
        </FilterSection>
      )}
    </>
  );
}
