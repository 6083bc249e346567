/** Entry of the gym’s service in small. */
export {};
