/** The kinds of events and their colours. */
import { Pencil, Trash2 } from 'lucide-react';
import { type FormEvent, useId } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { TabSection } from '@/common/page/tab-section';
import { Button } from '@/common/ui/controls/button';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Card, CardTitle } from '@/common/ui/display/card';
import { ColorInput } from '@/common/ui/fields/color-input';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { ColorLabel } from './event-badge';
import { addCategory, FIRST_CATEGORIES, type GymCalendarCategory, NOT_STORED } from './gym-events';

/**
 * The list and the half-typed new category live in one object, so that a single change can add the
 * category and clear its fields.
 */
export interface CategoriesState {
  categories: readonly GymCalendarCategory[];
  name: string;
  /**
   * Used as it is for the CSS background of the swatch in the row, so it has to be a colour that
   * CSS understands.
   */
  color: string;
}

/**
 * Serves twice: as the fields of the first state and as the reset after a category was added. A
 * field added to the form belongs here too, or it keeps its old value after adding.
 */
const NEW_CATEGORY = { name: '', color: '#000000' };
/**
 * Shares the array FIRST_CATEGORIES, which the dialog for a new event also reads. Changes must
 * therefore build a new array, as the filter of the deletion does, and never alter this one in
 * place.
 */
export const FIRST_STATE: CategoriesState = { categories: FIRST_CATEGORIES, ...NEW_CATEGORY };

interface CalendarCategoriesTabProps {
  /** The page's, so that it outlives a look at another tab. */
  state: CategoriesState;
  /**
   * Takes just the fields that change; the page merges them over the rest. Typing a name sends {
   * name } and leaves the colour and the list alone.
   */
  onChange: (change: Partial<CategoriesState>) => void;
}

/**
 * Deleting compares objects, not names or keys, so exactly the clicked category goes even if
 * another looks the same. The rows use the id as React key, so ids must be unique within the list.
 * The list feeds this tab alone: the views, the coming events and the dialog for a new event do
 * not receive it, and an event outlives the deletion of its category here.
 */
export const CalendarCategoriesTab = ({ state, onChange }: CalendarCategoriesTabProps) => (
  <TabSection
    title="Categorías de Eventos"
    description="Gestiona los tipos de eventos y su visualización en el calendario"
  >
    <PermissionGuard access="settings.calendar.create">
      <NewCategoryForm state={state} onChange={onChange} />
    </PermissionGuard>
    <Table>
      <TableHeader>
        <TableRow>
          <TableHead>Categoría</TableHead>
          <TableHead>Color</TableHead>
          <TableHead>Clave</TableHead>
          <TableHead>Acciones</TableHead>
        </TableRow>
      </TableHeader>
      <TableBody>
        {state.categories.map((category) => (
          <CategoryRow
            key={category.id}
            category={category}
            onDelete={() => onChange({ categories: state.categories.filter((one) => one !== category) })}
          />
        ))}
      </TableBody>
    </Table>
  </TabSection>
);

/**
 * Keeps no state of its own: each keystroke goes up through onChange and comes back as a prop.
 */
function NewCategoryForm({ state: { categories, name, color }, onChange }: CalendarCategoriesTabProps) {
  // Joins the card to its title through aria-labelledby, which gives the region its accessible
  // name. useId keeps the id unique in the document.
  const heading = useId();
  function add(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew, which throws
    // away the categories held in memory.
    event.preventDefault();
    // Gives the longer list, or undefined for a name of nothing but spaces. The key is made from
    // the name: 'Clase  Especial' becomes clase-especial.
    const added = addCategory(categories, name, color);
    // List and empty fields go up in one change. When the name is refused nothing is sent, so the
    // chosen colour stays.
    if (added) onChange({ categories: added, ...NEW_CATEGORY });
  }
  return (
    <Card aria-labelledby={heading} className="gap-2 p-4">
      <CardTitle id={heading}>Añadir Nueva Categoría</CardTitle>
      <form onSubmit={add} className="flex flex-wrap items-start gap-x-3">
        <Field label="Nombre de Categoría" mark="required" className="min-w-56 flex-1">
          <Input
            placeholder="Ej: Clase Especial"
            autoComplete="off"
            value={name}
            onChange={({ target }) => onChange({ name: target.value })}
          />
        </Field>
        <Field label="Color" className="w-44">
          <ColorInput value={color} onChange={(next) => onChange({ color: next })} />
        </Field>
        <Button type="submit" variant="neutral" className="mt-5 h-10">
          Añadir Categoría
        </Button>
      </form>
    </Card>
  );
}

/**
 * Takes the category as one object because it has a field called key: React keeps a prop of that
 * name for itself and would not pass it on. Deletion works on the list in memory, whereas editing
 * is disabled with NOT_STORED. The labels of the buttons contain the name, so that a screen reader
 * can tell the rows apart.
 */
const CategoryRow = ({ category, onDelete }: { category: GymCalendarCategory; onDelete: () => void }) => {
  const { name, color, key } = category;
  return (
    <TableRow>
      <TableCell>
        <ColorLabel color={color}>{name}</ColorLabel>
      </TableCell>
      <TableCell>
        <span className="flex items-center gap-2">
          <span aria-hidden style={{ background: color }} className="size-4 rounded-sm border border-line-strong" />
          {color}
        </span>
      </TableCell>
      <TableCell>{key}</TableCell>
      <TableCell>
        <span className="flex gap-1">
          <PermissionGuard access="settings.calendar.edit">
            <IconButton icon={<Pencil aria-hidden />} label={`Editar «${name}»`} disabledReason={NOT_STORED} />
          </PermissionGuard>
          <PermissionGuard access="settings.calendar.delete">
            <IconButton
              variant="danger"
              icon={<Trash2 aria-hidden />}
              label={`Eliminar «${name}»`}
              onClick={onDelete}
            />
          </PermissionGuard>
        </span>
      </TableCell>
    </TableRow>
  );
};
