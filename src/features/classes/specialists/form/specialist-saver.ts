/**
 * Saves a specialist and the services, each by a request of its own. Whatever fails, the next press sends only what is
 * missing: the saver remembers what the server has for as long as the page stays open.
 */
import { ErrorDelServidor, isKeyReused, nothingToSend } from '@/common/server/server-error';
import { withStoredEntries } from '@/common/ui/forms/list-edit';
import type { EnvelopeError, ResultEnvelope } from '@main/bridge/envelope';
import {
  type NewSpecialistBody,
  specialistServicesService,
  specialistsService,
  type SpecialistProfileBody,
} from '../specialists-service';
import { type ServiceDraft, serviceBodyOf } from './specialist-form';
import { runWritesWithRetry } from './writes-with-retry';

export type Person = Omit<NewSpecialistBody, keyof SpecialistProfileBody | 'id'>;

/** What the server has of a service, as far as this page knows. */
interface KnownService {
  draft: ServiceDraft;
  /** By this page. */
  isCreated: boolean;
}

const errorOf = ({ message, code, status }: EnvelopeError, fallback: string) =>
  new ErrorDelServidor(message || fallback, { code, status });

const PENDING_NOT_UPDATED = 'Error al actualizar el especialista que ya se había creado';

const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

/** Only what was changed here, so that nothing saved at another desk is taken back. */
const changedFields = (profile: SpecialistProfileBody, before: SpecialistProfileBody): Partial<SpecialistProfileBody> =>
  Object.fromEntries(
    Object.entries(profile).filter(([field, value]) => !isSame(value, before[field as keyof SpecialistProfileBody])),
  );

/** As it was when the page opened. */
export interface EditedSpecialist {
  id: string;
  profile: SpecialistProfileBody;
  services: readonly ServiceDraft[];
  /** Null once it was deleted. */
  readProfile: () => Promise<SpecialistProfileBody | null>;
}

export function createSpecialistSaver(edited: EditedSpecialist | null) {
  const known = new Map<string, KnownService>(edited?.services.map((draft) => [draft.id, { draft, isCreated: false }]));
  let savedProfile = edited?.profile;
  /** Of a specialist that an earlier attempt created, or may have created. */
  let pendingSpecialistId: string | null = null;
  /** Services whose creation got no answer: the server may have them. */
  const unanswered = new Map<string, ServiceDraft>();

  /** The week and the booking rules are stored whole, but another desk may have changed other days or rules since. */
  async function editedFields({ profile: opened, readProfile }: EditedSpecialist, profile: SpecialistProfileBody) {
    const saved = savedProfile!;
    const changes = changedFields(profile, saved);
    if (!changes.workingHours && !changes.appointmentConfig) return changes;
    const now = (await readProfile()) ?? saved;
    const entriesOf = <Field extends 'workingHours' | 'appointmentConfig'>(field: Field) =>
      withStoredEntries(now[field], profile[field], [opened[field], saved[field]]);
    return {
      ...changes,
      ...(changes.workingHours && { workingHours: entriesOf('workingHours') }),
      ...(changes.appointmentConfig && { appointmentConfig: entriesOf('appointmentConfig') }),
    };
  }

  async function update(id: string, profile: Partial<SpecialistProfileBody>, failure: string): Promise<void> {
    const hasChanges = Object.keys(profile).length > 0;
    const answer = hasChanges ? await specialistsService.update(id, profile) : nothingToSend(null);
    if (!answer.success) throw errorOf(answer.error, failure);
  }

  /** `null` when there is nobody yet, because the attempt never arrived. */
  async function updatePending(profile: SpecialistProfileBody): Promise<string | null> {
    if (pendingSpecialistId === null) return null;
    try {
      await update(pendingSpecialistId, profile, PENDING_NOT_UPDATED);
      return pendingSpecialistId;
    } catch (error) {
      if ((error as ErrorDelServidor).status === 404) return null;
      throw error;
    }
  }

  async function create(person: Person, profile: SpecialistProfileBody): Promise<string> {
    const id = (pendingSpecialistId ??= crypto.randomUUID());
    const { experience, ...rest } = profile;
    const answer = await specialistsService.create({
      id,
      ...person,
      ...rest,
      ...(experience !== null && { experience }),
    });
    if (answer.success && answer.data) return (pendingSpecialistId = answer.data.id);
    if (!answer.success && isKeyReused(answer.error)) {
      // The attempt without an answer has arrived after all.
      await update(id, profile, PENDING_NOT_UPDATED);
      return id;
    }
    const error = answer.success
      ? new ErrorDelServidor('Error al crear especialista')
      : errorOf(answer.error, 'Error al crear especialista');
    if (error.settlesAttempts) pendingSpecialistId = null;
    throw error;
  }

  /** A creation whose answer was lost has used up its key; what was changed since goes after it. */
  async function createService(specialistId: string, draft: ServiceDraft): Promise<ResultEnvelope<unknown>> {
    const body = serviceBodyOf(draft);
    const answer = await specialistServicesService.create({ id: draft.id, specialistId, ...body });
    if (answer.success) return answer;
    if (isKeyReused(answer.error)) return specialistServicesService.update(draft.id, body);
    if (errorOf(answer.error, '').incierto) unanswered.set(draft.id, draft);
    return answer;
  }

  /** One that isn't there is deleted already, or was never created. */
  async function deleteService({ id }: ServiceDraft): Promise<ResultEnvelope<unknown>> {
    const answer = await specialistServicesService.delete(id);
    return !answer.success && answer.error.status === 404 ? { success: true, data: null } : answer;
  }

  return {
    /**
     * `resolvePerson` is asked only when somebody has to be created; null ends the attempt, and the user has been told
     * why. A failure is thrown.
     */
    async saveSpecialist(profile: SpecialistProfileBody, resolvePerson: () => Promise<Person | null>) {
      if (edited) {
        await update(edited.id, await editedFields(edited, profile), 'Error al actualizar especialista');
        savedProfile = profile;
        return edited.id;
      }
      const pending = await updatePending(profile);
      if (pending !== null) return pending;
      const person = await resolvePerson();
      return person && create(person, profile);
    },

    /** Returns what could not be done. */
    async saveServices(specialistId: string, drafts: readonly ServiceDraft[]): Promise<string[]> {
      const failures: string[] = [];
      const run = async (
        verb: string,
        items: readonly ServiceDraft[],
        write: (draft: ServiceDraft) => Promise<ResultEnvelope<unknown>>,
        onDone: (draft: ServiceDraft) => void,
        label?: string,
      ) => {
        for (const { item, error } of await runWritesWithRetry(items, write, label))
          if (error === null) onDone(item);
          else failures.push(`No se pudo ${verb} «${item.name}»: ${error}`);
      };
      const kept = new Set(drafts.map(({ id }) => id));
      const removed = [...[...known.values()].map(({ draft }) => draft), ...unanswered.values()].filter(
        ({ id }) => !kept.has(id),
      );
      const changed = drafts.filter((draft) => {
        const before = known.get(draft.id);
        return before && !isSame(before.draft, draft);
      });
      const added = drafts.filter(({ id }) => !known.has(id));

      await run('eliminar', removed, deleteService, ({ id }) => {
        known.delete(id);
        unanswered.delete(id);
      });
      await run(
        'actualizar',
        changed,
        (draft) => specialistServicesService.update(draft.id, serviceBodyOf(draft)),
        (draft) => known.set(draft.id, { ...known.get(draft.id)!, draft }),
      );
      await run(
        'crear',
        added,
        (draft) => createService(specialistId, draft),
        (draft) => {
          known.set(draft.id, { draft, isCreated: true });
          unanswered.delete(draft.id);
        },
        'creación de servicio',
      );
      return failures;
    },

    wasCreated: (id: string) => known.get(id)?.isCreated ?? false,
  };
}
