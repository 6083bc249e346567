/** What the server takes of a song that plays and of the official list's note. */

/** Characters of a title, and of an artist. */
export const NOW_PLAYING_TEXT_MAX = 300;
export const NOW_PLAYING_MAX_SECONDS = 86_400;
/** Characters, counted after trimming. */
export const LIST_NOTE_MAX_LENGTH = 280;
