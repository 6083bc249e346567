/** A notice template as screens use it: one of the factory's, the gym's edit of one, or the gym's own. */

export const ANNOUNCEMENT_CATEGORY_LABELS = {
  recepcion: 'Pendientes',
  equipo: 'Equipo',
  convivencia: 'Convivencia',
  operativo: 'Operación',
};

export type AnnouncementCategory = keyof typeof ANNOUNCEMENT_CATEGORY_LABELS;

export const ANNOUNCEMENT_CATEGORIES = Object.keys(ANNOUNCEMENT_CATEGORY_LABELS) as readonly AnnouncementCategory[];

/** Null also for a category that this version doesn't know. */
export const categoryOf = (stored: unknown): AnnouncementCategory | null =>
  ANNOUNCEMENT_CATEGORIES.find((category) => category === stored) ?? null;

export interface TemplateInput {
  title: string;
  body: string;
  category: AnnouncementCategory | null;
  /** Empty: it addresses everyone. */
  targetRoleKeys: string[];
}

export interface AnnouncementTemplate extends TemplateInput {
  /** The factory id for a factory template, edited or not; otherwise the row's. */
  id: string;
  /** Null for a factory template that the gym never edited. */
  rowId: string | null;
  origin: 'factory' | 'factory-edited' | 'gym';
  isFactory: boolean;
}
