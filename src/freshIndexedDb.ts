import 'fake-indexeddb/auto';
import { IDBFactory } from 'fake-indexeddb';

// The package sets its stores up once for each process, and test files share one.
globalThis.indexedDB = new IDBFactory();
