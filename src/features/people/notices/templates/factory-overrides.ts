/** A gym's edit of a factory template is a row whose id every desk derives alike, so a gym never holds two of them. */
import type { AnnouncementTemplate, TemplateInput } from './announcement-template';
import { FACTORY_TEMPLATES } from './factory-templates';

const FACTORY_OVERRIDE_NAMESPACE = '34c28074-b5ce-44d9-825f-ca9f7e196807';

const NAMESPACE_BYTES = FACTORY_OVERRIDE_NAMESPACE.match(/\w\w/g)!.map((pair) => parseInt(pair, 16));

/** A UUID of version 5 (RFC 4122). */
export async function factoryOverrideId(gymId: string, factoryId: string): Promise<string> {
  const name = new TextEncoder().encode(`${gymId}:${factoryId}`);
  const bytes = new Uint8Array(await crypto.subtle.digest('SHA-1', Uint8Array.of(...NAMESPACE_BYTES, ...name)), 0, 16);
  bytes[6] = (bytes[6]! & 0x0f) | 0x50;
  bytes[8] = (bytes[8]! & 0x3f) | 0x80;
  const hex = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}

/** The row id that an edit would have, by factory id. */
export type OverrideIds = Readonly<Record<string, string>>;

export async function overrideIdsOf(gymId: string): Promise<OverrideIds> {
  const entries = FACTORY_TEMPLATES.map(async ({ id }) => [id, await factoryOverrideId(gymId, id)] as const);
  return Object.fromEntries(await Promise.all(entries));
}

export type StoredTemplate = TemplateInput & { id: string };

/** The factory templates in their order, each with the gym's text if it has one; then the gym's own, as they come. */
export function mergeTemplates(rows: readonly StoredTemplate[], overrideIds: OverrideIds): AnnouncementTemplate[] {
  const usable = rows.filter(({ title, body }) => title && body);
  const factory = FACTORY_TEMPLATES.map((seed): AnnouncementTemplate => {
    const edit = usable.find(({ id }) => id === overrideIds[seed.id]);
    return edit
      ? { ...edit, id: seed.id, rowId: edit.id, origin: 'factory-edited', isFactory: true }
      : { ...seed, rowId: null, origin: 'factory', isFactory: true };
  });
  const own = usable
    .filter(({ id }) => !factory.some(({ rowId }) => rowId === id))
    .map((row): AnnouncementTemplate => ({ ...row, rowId: row.id, origin: 'gym', isFactory: false }));
  return [...factory, ...own];
}
