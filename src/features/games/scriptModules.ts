import { logWarn } from '#core/log';

/** What a method of a module answers a game: 0 with a result, or why there is none. */
export interface ScriptAnswer {
  code: number;
  errMsg: string;
  result: string;
}

const NO_MODULE = -4;
const NO_METHOD = -5;

/** Takes the parameters as the game wrote them. */
type Method = (params: string) => void;
export type ScriptModules = Readonly<Record<string, Readonly<Record<string, Method>>>>;

/** The modules that a game's scripts find here, with their methods. A game is told of them before it starts. */
export const offeredModules = { OpenApi: ['setVoiceMode'], UI: [] } as const;
type Offered = typeof offeredModules;
export type OfferedModules = { readonly [Name in keyof Offered]: Readonly<Record<Offered[Name][number], Method>> };

/** Runs the method that a game's script names: [method, module, second module, callback id, parameters, more parameters]. */
export function runScript(modules: ScriptModules, call: unknown): ScriptAnswer {
  const [method, module, second, callbackId, params, more] = Array.isArray(call) ? call : [];
  const texts = [method, module, second, params, more];
  if (!texts.every((one) => typeof one === 'string') || !Number.isInteger(callbackId)) throw new Error('no script call');
  const refuse = (code: number, errMsg: string): ScriptAnswer => {
    logWarn('OmbrelOpenApiModule', `${module}_${second}.${method}: ${errMsg}`);
    return { code, errMsg, result: '' };
  };
  if (second || !Object.hasOwn(modules, module)) return refuse(NO_MODULE, 'not find this jsb module');
  if (!Object.hasOwn(modules[module]!, method)) return refuse(NO_METHOD, 'not find this jsb method');
  modules[module]![method]!(params);
  return { code: 0, errMsg: '', result: `{"methodName":${JSON.stringify(method)}, "result":"success"}` };
}
