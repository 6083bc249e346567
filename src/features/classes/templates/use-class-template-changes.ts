/** Changes of recurring classes from screens. A failure is thrown with its reason. */
import { requireData } from '@/common/server/server-error';
import { useServerAction } from '@/common/server/use-server-action';
import { classTemplatesService, type ClassTemplateBody, type ClassTemplateChanges } from './class-templates-service';

const CREATION_FAILED = 'Error al crear la plantilla de clase.';
const UPDATE_FAILED = 'Error al actualizar la plantilla.';
const PAUSE_FAILED = 'Error al pausar la plantilla.';
const RESUME_FAILED = 'Error al reanudar la plantilla.';

/** With the same id again, the server answers with the class that exists. */
export const useCreateClassTemplate = () =>
  useServerAction({
    send: async (template: ClassTemplateBody, key) =>
      requireData(await classTemplatesService.create(template, key), CREATION_FAILED),
    key: ({ id }) => `crear:class-template:${id}`,
    failure: CREATION_FAILED,
    mayHaveHappened: 'la clase sí se haya creado',
  });

export const useUpdateClassTemplate = () =>
  useServerAction({
    send: async ({ id, data }: { id: string; data: Partial<ClassTemplateChanges> }, key) =>
      requireData(await classTemplatesService.update(id, data, key), UPDATE_FAILED),
    // The server takes each key once, and a class is edited many times.
    key: ({ id }) => `actualizar:class-template:${id}:${crypto.randomUUID()}`,
    failure: UPDATE_FAILED,
  });

export const useDeleteClassTemplate = () =>
  useServerAction({
    send: (id: string, key) => classTemplatesService.delete(id, key),
    key: (id) => `borrar:class-template:${id}`,
    failure: 'Error al eliminar la plantilla.',
    mayHaveHappened: 'la clase sí se haya eliminado',
  });

export const usePauseClassTemplate = () =>
  useServerAction({
    send: async (id: string, key) => requireData(await classTemplatesService.pause(id, key), PAUSE_FAILED),
    failure: PAUSE_FAILED,
    mayHaveHappened: 'la clase sí se haya pausado',
  });

export const useResumeClassTemplate = () =>
  useServerAction({
    send: async (id: string, key) => requireData(await classTemplatesService.resume(id, key), RESUME_FAILED),
    failure: RESUME_FAILED,
    mayHaveHappened: 'la clase sí se haya reanudado',
  });
