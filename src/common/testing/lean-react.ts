/** Imported before React, whose development build else notes for the browser's tools when each component was made and drawn. */
Object.assign(console, { createTask: undefined, timeStamp: undefined });
