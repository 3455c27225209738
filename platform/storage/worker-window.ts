/** The storage's client library looks for its window as soon as it is loaded. A worker has none. */
Object.assign(globalThis, { window: globalThis })
