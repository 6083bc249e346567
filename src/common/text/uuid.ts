type Uuid = `${string}-${string}-${string}-${string}-${string}`;

const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;

/** Of any version, as the server takes it for an id. */
export const isUuid = (value: unknown): value is Uuid => typeof value === 'string' && UUID.test(value);
