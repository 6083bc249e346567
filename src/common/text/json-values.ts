/** JSON that was stored earlier or comes from elsewhere, and so may hold anything. */

export type JsonObject = Readonly<Record<string, unknown>>;

export const isJsonObject = (value: unknown): value is JsonObject =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** An object that came as such or as its text; null for anything else. */
export function readJsonObject(value: unknown): JsonObject | null {
  try {
    const parsed: unknown = typeof value === 'string' ? JSON.parse(value) : value;
    return isJsonObject(parsed) ? parsed : null;
  } catch {
    return null;
  }
}

/** The value that a JSON text holds; any other text as it is. */
export function parsedOrSame(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}
