/** What screens do with templates. Every operation rejects with a message for the user. */
import { useLocalWrite } from '@/common/replica/use-local-write';
import { useGymContext } from '@/common/session/use-gym-context';
import type { TemplateInput } from './announcement-template';
import {
  createTemplate,
  removeTemplate,
  restoreSeed,
  saveSeedOverride,
  updateTemplate,
} from './templates-local-writer';

const NOT_SAVED = 'No se pudo guardar la plantilla localmente';
const NOT_EDITED = 'No se pudo editar la plantilla localmente';
const NOT_DELETED = 'No se pudo borrar la plantilla localmente';

/**
 * Tuples, because a mutation takes a single argument; the functions returned below gather their
 * arguments into one and the writes spread it again.
 */
type Edit = [rowId: string, changes: Partial<TemplateInput>];
type SeedEdit = [factoryId: string, input: TemplateInput, changes: Partial<TemplateInput>];

/**
 * Binds the writer's functions to the current gym. Without one, creating, overriding and restoring
 * are refused by the writer, while editing and removing need only the row's id.
 */
export function useTemplateChanges() {
  const { gymId } = useGymContext();
  // Passes the input alone, so the writer gives the new row a random id.
  const creation = useLocalWrite({ write: (input: TemplateInput) => createTemplate(gymId, input), failure: NOT_SAVED });
  const edit = useLocalWrite({ write: (given: Edit) => updateTemplate(...given), failure: NOT_EDITED });
  const override = useLocalWrite({ write: (given: SeedEdit) => saveSeedOverride(gymId, ...given), failure: NOT_SAVED });
  const removal = useLocalWrite({ write: removeTemplate, failure: NOT_DELETED });
  // Restoring deletes the gym's edit, hence the message about deleting.
  const restoring = useLocalWrite({ write: (id: string) => restoreSeed(gymId, id), failure: NOT_DELETED });
  return {
    create: creation.mutateAsync,
    update: (...given: Edit) => edit.mutateAsync(given),
    saveSeedOverride: (...given: SeedEdit) => override.mutateAsync(given),
    remove: removal.mutateAsync,
    restoreSeed: restoring.mutateAsync,
  };
}
