import { learnedCounts } from './korean-syllables'

/** The last word before a place in a Thai text: above zero, a sentence or clause may end with it. */
const BEFORE = learnedCounts(`
5 ๆ ครับ ค่ะ คะ
3 เท่านั้น
2 ก็ตาม ขึ้น ครั้ง เช่น เดียว เดียวกัน ต่างๆ แทน นะ เปล่า มาก มากกว่า ไหม อื่น เอง
1 กัน ก่อน ซ้ำ ด้วย ได้ ต้น ทั้งหมด ที่สุด ธรรมดา นั้น นาที นี้ ปัจจุบัน ไป แรก แล้ว ไว้ สมบูรณ์ เสมอ เสีย หนึ่ง
1 หน้า หมด หาย ใหม่ ออนไลน์ อีก
-1 กด กรอก ขณะ ความ คือ จัดการ ใช้ ช่วย ดู ตอน ตั้ง ตาม ทำ ทุก นำ เนื่องจาก แบบ เปิด พวก พูด มี ยืนยัน
-1 รวม รับ เริ่ม เรื่อง ลอง ส่ง แสดง อย่าง
-2 กับ ก็ กำลัง ควร คำ เคย จะ จาก ซึ่ง โดย ต้อง แต่ ถ้า ถูก ทำให้ นัก ใน บาง ผู้ เป็น เพราะ เพื่อ เมื่อ ไม่
-2 ไม่มี ยัง และ แนะนำ สามารถ สำหรับ หรือ หลาย หาก ให้ อาจ
-3 การ ที่ ว่า
-4 ของ
`)

/** The first word behind it: above zero, one may begin with it. */
const BEHIND = learnedCounts(`
4 ๆ
3 กรุณา แต่ ถ้า โปรด
2 ขอบคุณ เขา คุณ ฉัน ซึ่ง เช่น ดิฉัน เธอ นอกจาก ผม เพราะ เรา สุดท้าย หาก
1 การ ใคร จึง ช่วย ตอน ทำไม บาง ปกติ ผู้ เพิ่ง เมื่อ ยิ่ง รายงาน และ เวลา สิ่ง หลัง หลาย อะไร
-1 กว่า ก่อน ก็ เกี่ยว ขึ้น งาน จะ จาก ด้วย ด้าน เดิม ต่อ ต้อง ตลอด ถึง ถูก ทั้งหมด ทำ ที่ ใน บน บอก เพื่อ
-1 ภายใน มา ลง ลอง ล่าสุด ว่า ไว้ สามารถ หน้า หนึ่ง ให้ ใหม่ ใด อย่าง อาจ อีก อื่น เอง
-2 กัน กับ เกิน ของ ค่อย ครับ ค่ะ คะ ได้ ต้น ทุก ที่สุด นะ นั้น นี้ เป็น ไป มาก แรก ไหม อยู่
`)

/** Most places are within a sentence. */
const START = -1.5

/**
 * Whether a blank stands between two words of Thai: above zero, that is more likely. Learned from manuals and from
 * talk, each count being about the logarithm of how much oftener a blank stood there than none.
 */
export const oddsOfThaiBlank = (before: string, behind: string): number =>
  START + (BEFORE.get(before) ?? 0) + (BEHIND.get(behind) ?? 0)
