import { between } from '../../../../core/common/chance.ts';
import { countDown, heading, type Moving, move, type Point, TAU } from './field.ts';

export interface Spark extends Moving {
  life: number;
  color: string;
  size: number;
}

export interface Ring extends Point {
  radius: number;
  growth: number;
  life: number;
  color: string;
}

/** Wirujący odłamek; bez wypełnienia jest kreską. */
export interface Debris extends Spark {
  angle: number;
  spin: number;
  fill?: string;
}

export interface Pop extends Point {
  text: string;
  color: string;
  life: number;
}

export const POP_SECONDS = 1.1;
const SPARK_DRAG = 0.98 ** 60;

/** Iskry, wstrząs i napisy. Nic z tego nie wpływa na grę, więc losują po swojemu. */
export class Effects {
  sparks: Spark[] = [];
  rings: Ring[] = [];
  debris: Debris[] = [];
  pops: Pop[] = [];
  shaking = 0;
  flashing = 0;
  bannerText = '';
  bannerLeft = 0;

  burst({ x, y }: Point, color: string, count: number, speed = 300, size = 6): void {
    for (let made = 0; made < count; made++) {
      const flight = heading(between(0, TAU), between(0.2, 1) * speed);
      this.sparks.push({ x, y, ...flight, color, size, life: between(0.4, 1) });
    }
  }

  ring({ x, y }: Point, color: string, growth = 420, life = 0.3): void {
    this.rings.push({ x, y, radius: 10, growth, life, color });
  }

  pop({ x, y }: Point, text: string, color = '#ffffff'): void {
    this.pops.push({ x, y, text, color, life: POP_SECONDS });
  }

  shake(seconds: number): void {
    this.shaking = Math.max(this.shaking, seconds);
  }

  flash(seconds: number): void {
    this.flashing = Math.max(this.flashing, seconds);
  }

  banner(text: string, seconds: number): void {
    this.bannerText = text;
    this.bannerLeft = seconds;
  }

  age(dt: number): void {
    this.shaking = countDown(this.shaking, dt);
    this.flashing = countDown(this.flashing, dt);
    this.bannerLeft = countDown(this.bannerLeft, dt);
    const drag = SPARK_DRAG ** dt;
    this.sparks = aged(this.sparks, dt, (spark) => {
      move(spark, dt);
      spark.vx *= drag;
      spark.vy *= drag;
    });
    this.rings = aged(this.rings, dt, (ring) => {
      ring.radius += ring.growth * dt;
    });
    this.debris = aged(this.debris, dt, (piece) => {
      move(piece, dt);
      piece.angle += piece.spin * dt;
    });
    this.pops = aged(this.pops, dt, (pop) => {
      pop.y -= 40 * dt;
    });
  }
}

function aged<T extends { life: number }>(list: T[], dt: number, step: (item: T) => void): T[] {
  return list.filter((item) => {
    step(item);
    item.life -= dt;
    return item.life > 0;
  });
}
