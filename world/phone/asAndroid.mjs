/** Loaded before the back end's entry, which runs on no other platform. */
Object.defineProperty(process, 'platform', { value: 'android' });
