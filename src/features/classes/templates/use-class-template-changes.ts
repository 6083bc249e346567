/** Changes of recurring classes from screens. A failure is thrown with its reason. */
import { useServerAction } from '@/common/server/use-server-action';
import { classTemplatesService, type ClassTemplateBody, type ClassTemplateChanges } from './class-templates-service';

const CREATION_FAILED = 'Error al crear la plantilla de clase.';
const UPDATE_FAILED = 'Error al actualizar la plantilla.';
const PAUSE_FAILED = 'Error al pausar la plantilla.';
const RESUME_FAILED = 'Error al reanudar la plantilla.';

/** With the same id again, the server answers with the class that exists. */
export const useCreateClassTemplate = () =>
  useServerAction({
    send: (template: ClassTemplateBody, key) => classTemplatesService.create(template, key),
    key: ({ id }) => `crear:class-template:${id}`,
    failure: CREATION_FAILED,
    mayHaveHappened: 'la clase sí se haya creado',
  });

export const useUpdateClassTemplate = () =>
  useServerAction({
    send: ({ id, data }: { id: string; data: Partial<ClassTemplateChanges> }, key) =>
      classTemplatesService.update(id, data, key),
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
    send: (id: string, key) => classTemplatesService.pause(id, key),
    failure: PAUSE_FAILED,
    mayHaveHappened: 'la clase sí se haya pausado',
  });

export const useResumeClassTemplate = () =>
  useServerAction({
    send: (id: string, key) => classTemplatesService.resume(id, key),
    failure: RESUME_FAILED,
    mayHaveHappened: 'la clase sí se haya reanudado',
  });
