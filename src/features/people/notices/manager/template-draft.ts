/** A template while it is edited, and what it must meet to be saved. */
import { z } from 'zod';
import { ANNOUNCEMENT_BODY_MAX, ANNOUNCEMENT_TITLE_MAX } from '@/common/rules/notices/announcement-guard';
import { type AnnouncementPlaceholder, fillPlaceholders } from '@/common/rules/notices/placeholders';
import { type AnnouncementTemplate, categoryOf, type TemplateInput } from '../templates/announcement-template';

export interface TemplateDraft extends TemplateInput {
  /** The row that saving rewrites. */
  id: string | null;
  /** The factory template that saving replaces for this gym. */
  seedId: string | null;
}

export const NEW_DRAFT: TemplateDraft = {
  id: null,
  seedId: null,
  title: '',
  body: '',
  category: null,
  targetRoleKeys: [],
};

export const draftOfCopy = ({ title, body, category, targetRoleKeys }: AnnouncementTemplate): TemplateDraft => ({
  ...NEW_DRAFT,
  title,
  body,
  category,
  targetRoleKeys,
});

export const draftOfEdit = (template: AnnouncementTemplate): TemplateDraft => ({
  ...draftOfCopy(template),
  id: template.rowId,
  seedId: template.isFactory ? template.id : null,
});

/** Long on purpose: a template that fits with these fits nearly every real notice. */
const TEMPLATE_PREVIEW_VALUES: Record<AnnouncementPlaceholder, string> = {
  nombre: 'Guadalupe',
  nombreCompleto: 'Guadalupe Alejandra Hernández Zúñiga',
  gimnasio: 'Gimnasio Ánimo Sucursal Lomas del Real',
  articulo: 'la mancuerna hexagonal de 12.5 kg',
  fecha: 'miércoles 30 de septiembre',
  horaInicio: '10:00 a. m.',
  horaFin: '6:00 p. m.',
};

export const sampleLength = (text: string): number => fillPlaceholders(text, TEMPLATE_PREVIEW_VALUES).length;

const textOf = (required: string, max: number) =>
  z
    .string()
    .trim()
    .min(1, required)
    .refine((text) => sampleLength(text) <= max, `Con los datos sustituidos pasa de ${max} caracteres`);

export const templateFormSchema = z.object({
  title: textOf('El título es obligatorio', ANNOUNCEMENT_TITLE_MAX),
  body: textOf('El mensaje es obligatorio', ANNOUNCEMENT_BODY_MAX),
  category: z.string().nullable().transform(categoryOf),
  targetRoleKeys: z.array(z.string()),
});
