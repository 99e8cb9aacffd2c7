/*
 * Express middleware that prints who asks for what, with secrets in the address masked, and passes
 * the request on.
 */
import type { NextFunction, Request, Response } from 'express';
import { maskAddress } from './mask.ts';

export function requestLog(req: Request, _res: Response, next: NextFunction): void {
  const forwarded = req.get('X-Forwarded-For');
  const realIp = req.get('X-Real-IP');
  // The forwarded header comes last because the sender can write anything there.
  const client = req.ip || req.socket.remoteAddress || forwarded || 'unknown';
  const agent = req.get('User-Agent') || 'unknown';
  console.log(`📥 ${req.method} ${maskAddress(req.originalUrl)} od IP: ${client} (${agent.slice(0, 50)})`);
  if (forwarded) console.log(`   🔄 X-Forwarded-For: ${forwarded}`);
  if (realIp) console.log(`   🔄 X-Real-IP: ${realIp}`);
  if (client === '127.0.0.1' && agent.includes('Android')) {
    console.log('   ⚠️ UWAGA: Telefon łączy się przez localhost - może używać tunelu Pinggy zamiast WiFi!');
  }
  next();
}
