/*
 * Wires one account client to its routes and to the hooks the rest of the server uses. The one
 * decision taken here is where requests go: over HTTP to HOST when it is set, otherwise to a site
 * built on this computer from the same folder and models.
 */
import { accountSite } from '../../../core/server/program/account-site.ts';
import type { Frame, Room } from '../../../core/server/room.ts';
import { readAppVersion } from '../../../core/server/storage/seeding.ts';
import { jsonRequest, type RequestJson } from '../json-request.ts';
import { createLocalSite } from '../local/local-site.ts';
import { createModelService } from '../local/model-service.ts';
import { accountDir } from './account-files.ts';
import { type AccountClient, createAccountClient } from './client.ts';
import { accountRoutes } from './routes.ts';

export interface Account extends AccountClient, Room {
  /** Co trzeba ustawić, żeby AI w ogóle odpowiadało. */
  missingAi: string | undefined;
}

/** Konto gospodarza: na stronie z `TRAMVELA_ACCOUNT_SITE`, a bez niej na tym komputerze. */
export function createAccount({ env, places, rights, firstSteps }: Frame): Account {
  const HOST = accountSite(env);
  const folder = accountDir(env);
  const models = createModelService(env);
  // Both branches take method, path and options, so the client sends the same paths either way.
  const requestJson: RequestJson = HOST
    ? (method, path, options) => jsonRequest(method, HOST + path, options)
    : createLocalSite(folder, models);
  const client = createAccountClient({ HOST, requestJson, folder, version: readAppVersion(places) ?? '' });
  // A callback, so the login state is read when asked for, not frozen at construction.
  firstSteps.markWhen('account', () => client.view().loggedIn);

  return {
    ...client,
    missingAi: HOST ? undefined : models.missingText,
    routes: accountRoutes(client, rights),
    start() {
      // Not awaited, so start returns at once; the catch keeps a failed refresh from becoming an
      // unhandled rejection.
      client.refresh().catch((error: Error) => console.warn('⚠️ Konto:', error.message));
    },
  };
}
