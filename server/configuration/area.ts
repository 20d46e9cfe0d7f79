/*
 * Gathers the modules of this directory into one area for the service; its tables, its repeated
 * work and its clean-up for a person all come from feedback.
 */
import type { Area } from '#server/base/service';
import * as sections from './configuration';
import * as feedback from './feedback';
import * as network from './network';
import * as texts from './texts';

export const configuration: Area = {
  tables: feedback.feedbackTables,
  files: [network, sections, texts, feedback],
  everySecond: [feedback.askForLogs],
  forgetPerson: feedback.forgetPerson,
  addresses: { '/network/config': () => network.serveConfig, '/network/connectivity': () => network.serveConnectivity },
};
