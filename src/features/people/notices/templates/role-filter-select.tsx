/*
 * Renders the select that narrows templates to one role. `splitRoleOptions` sets the facets, which
 * come with a count, apart from the catalog's remaining roles; those form a second group that
 * needs both `includeEmptyRoles` and at least one entry. `value` and the other select props travel
 * to the field in `rest`, and a choice reaches `onChange` as a role key or as `ANY_FILTER_VALUE`.
 */
import { Separator } from '@/common/ui/display/separator';
import { SelectField, type SelectFieldProps, SelectGroup, SelectItem } from '@/common/ui/fields/select-field';
import type { RoleOption } from './role-catalog';
import { ANY_FILTER_VALUE, type RoleFacet, splitRoleOptions } from './template-filters';

interface RoleFilterSelectProps extends Pick<SelectFieldProps, 'id' | 'aria-label' | 'className'> {
  facets: readonly RoleFacet[];
  /**
   * Left out, it counts as empty, so the second group stays away even with `includeEmptyRoles`.
   */
  catalog?: readonly RoleOption[];
  value: string;
  onChange: (roleKey: string) => void;
  /** Also offers the catalog's roles that no template names. */
  includeEmptyRoles?: boolean;
}

export function RoleFilterSelect({
  facets,
  catalog = [],
  onChange,
  includeEmptyRoles,
  ...rest
}: RoleFilterSelectProps) {
  const [named, unnamed] = splitRoleOptions(facets, catalog);
  return (
    <SelectField {...rest} onValueChange={onChange} placeholder="Rol no disponible — elige otro">
      <SelectItem value={ANY_FILTER_VALUE}>Todos los roles</SelectItem>
      {named.length > 0 && (
        <SelectGroup label="Con avisos dirigidos">
          {named.map(({ key, label, count }) => (
            <SelectItem key={key} value={key}>
              {label} <span className="ml-auto text-xs text-secondary tabular-nums">{count}</span>
            </SelectItem>
          ))}
        </SelectGroup>
      )}
      {includeEmptyRoles && unnamed.length > 0 && (
        <>
          <Separator aria-hidden className="my-1" />
          <SelectGroup label="Sin avisos dirigidos">
            {unnamed.map(({ key, label }) => (
              <SelectItem key={key} value={key}>
                {label}
              </SelectItem>
            ))}
          </SelectGroup>
        </>
      )}
    </SelectField>
  );
}
