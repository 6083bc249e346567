/*
 * Explains why the template list is empty and suggests a way out. A search text takes precedence
 * over the other filters and offers a button to clear it; otherwise the sentence is put together
 * from the chosen theme and role.
 */
import { Button } from '@/common/ui/controls/button';
import { EmptyNotice } from '@/common/ui/feedback/data-view';
import { ANNOUNCEMENT_CATEGORY_LABELS, categoryOf } from '../templates/announcement-template';
import { labelOfRole, type RoleCatalog } from '../templates/role-catalog';
import { ANY_FILTER_VALUE, type TemplateFilters } from '../templates/template-filters';

interface TemplatesEmptyStateProps {
  filters: TemplateFilters;
  catalog: RoleCatalog;
  onClearSearch: () => void;
}

export function TemplatesEmptyState({ filters, catalog, onClearSearch }: TemplatesEmptyStateProps) {
  // Trimmed so that a search of spaces alone falls through to the filter message.
  const search = filters.search.trim();
  if (search)
    return (
      <EmptyNotice
        className="wrap-anywhere"
        title={`Ninguna plantilla coincide con «${search}».`}
        action={
          <Button variant="neutral" size="small" onClick={onClearSearch}>
            Limpiar búsqueda
          </Button>
        }
      />
    );

  const category = categoryOf(filters.category);
  const theme = category && `de ${ANNOUNCEMENT_CATEGORY_LABELS[category].toLowerCase()}`;
  const role =
    filters.roleKey !== ANY_FILTER_VALUE && `dirigidos a ${labelOfRole(filters.roleKey, catalog.labelByKey)}`;
  const which = [theme, role].filter(Boolean).join(' ');
  const wider = [(role || !theme) && '«Todos los roles»', theme && '«Todos los temas»'].filter(Boolean).join(' o ');
  return (
    <EmptyNotice
      title="Sin plantillas con estos filtros"
      description={`No hay avisos ${which}. Prueba con ${wider}, o crea una plantilla nueva.`}
    />
  );
}
